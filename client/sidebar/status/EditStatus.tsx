import { createUniqueId, Show } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import type { Status } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { latest, oneAtATime } from '../../platform/requests'
import { template, whenDrawn } from '../../platform/templates'
import { AccountBox } from '../../shell/drawer/accountBox'
import { Icon } from '../../shell/look/Icon'
import { type MenuItem, popover } from '../../shell/overlays/popover'
import './status.css'
import { userStatus } from './userStatus'

/** A small form for the own status and the words beside it. */
const EditStatus = template('editStatus', {
  setup: (data: { onSave?: (saved: true) => void }) => {
    const user = nonreactive(ownUser)
    const type = new ReactiveVar<Status>(user?.status ?? 'online')
    const set = latest(AccountBox.setStatus)
    const save = oneAtATime(async (text: string) => {
      await set.run(type.get(), text)
      data.onSave?.(true)
    })

    return {
      id: createUniqueId(),
      mayWrite: () => settings.get('Accounts_AllowUserStatusMessageChange') === true,
      type: () => type.get(),
      text: user?.statusText,

      chooseType({ currentTarget }: { currentTarget: HTMLElement }) {
        const items = [...userStatus.list.values()]
          .filter(({ localizeName }) => localizeName)
          .map(
            ({ name, statusType }): MenuItem => ({
              name: t(name),
              icon: 'circle',
              modifier: statusType,
              action: () => type.set(statusType!),
            }),
          )
        popover.open({
          popoverClass: 'edit-status-type',
          columns: [{ groups: [{ items }] }],
          currentTarget,
          offsetVertical: currentTarget.offsetHeight,
        })
      },

      save(event: SubmitEvent & { currentTarget: HTMLFormElement }) {
        event.preventDefault()
        const text = new FormData(event.currentTarget).get('status') as string
        // Why it failed has been told, and what was written is still there.
        save.run(text.trim()).catch(() => {})
      },
      saving: save.running,
    }
  },
  view: (form) => (
    <Show when={form.mayWrite()} fallback={<p>{t('StatusMessage_Change_Disabled')}</p>}>
      <form class="edit-status" onSubmit={form.save}>
        <label class="pn-input__label" for={form.id}>
          {t('StatusMessage')}
        </label>
        <div class="pn-input__wrapper">
          <button
            type="button"
            class={`edit-status-type-icon edit-status-type-icon--${form.type()}`}
            aria-haspopup="menu"
            aria-label={t(form.type() === 'offline' ? 'invisible' : form.type())}
            onClick={form.chooseType}
          >
            <span class={`pn-bullet pn-bullet--${form.type()}`} />
            <Icon name="arrow-down" />
          </button>
          <input
            ref={(field) => whenDrawn(() => field.focus())}
            id={form.id}
            class="pn-input__element"
            name="status"
            value={form.text ?? ''}
            maxLength={120}
            placeholder={t('StatusMessage_Placeholder')}
            autocomplete="off"
          />
        </div>
        <button type="submit" class="pn-button pn-button--primary" aria-disabled={form.saving()}>
          {t('Save')}
        </button>
      </form>
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    editStatus: typeof EditStatus
  }
}
