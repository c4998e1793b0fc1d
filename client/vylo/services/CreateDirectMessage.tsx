/*
 * Draws the form that starts a direct conversation with one person. The picker writes its choice
 * to a reactive variable, which the button and the submit handler read. Submitting tells the
 * opener and then goes to the room under the chosen username; the form itself calls no server
 * method.
 */
import { ownUser } from '../../foundation/data/collections'
import type { UserRef } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { afterFlush, ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { ButtonBar } from '../../shell/forms/ButtonBar'
import { goToRoom } from '../../shell/goToRoom'
import { toast } from '../../shell/overlays/toasts'
import { UserPicker } from '../../shell/widgets/UserPicker'
import './createDirectMessage.css'

const CreateDirectMessage = template('vyloCreateDirectMessages', {
  setup: (data: { onCreate?: () => void }, instance) => {
    const chosen = new ReactiveVar<UserRef[]>([])
    return {
      chosen: () => chosen.get(),
      // Gets the whole new choice, which is empty after a removal. With somebody chosen the focus
      // goes to the submit button, so that Enter finishes the form; otherwise it returns to the
      // input.
      choose(users: UserRef[]) {
        chosen.set(users)
        // What had the focus is hidden or gone now.
        afterFlush(() =>
          instance.element?.querySelector<HTMLElement>(users.length ? '[type=submit]' : 'input')?.focus(),
        )
      },
      submit(event: SubmitEvent) {
        event.preventDefault()
        const [user] = chosen.get()
        // `aria-disabled` only announces the button as disabled, and it can still submit. An empty
        // choice therefore has to be caught here.
        if (!user) return void toast.error(t('PLEASE_SELECT_ONE_USER'))
        data.onCreate?.()
        goToRoom('d', { name: user.username })
      },
    }
  },
  view: ({ chosen, choose, submit }) => (
    <form class="create-direct-message" onSubmit={submit}>
      <p class="pn-note">{t('CREATE_DM_DESCRIPTION')}</p>
      <UserPicker
        autofocus
        name="user"
        label={t('Select_user')}
        placeholder={t('CREATE_DM_USERNAME_PLACEHOLDER')}
        exceptions={[ownUser()?.username ?? '']}
        chosen={chosen()}
        onChange={choose}
      />
      <ButtonBar>
        <button type="submit" class="pn-button pn-button--primary" aria-disabled={chosen().length === 0}>
          {t('Create')}
        </button>
      </ButtonBar>
    </form>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloCreateDirectMessages: typeof CreateDirectMessage
  }
}
