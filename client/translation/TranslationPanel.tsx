/*
 * Draws the panel in which a user switches automatic translation on for a room and picks its
 * language. What it shows is read from the room's subscription through `AutoTranslate`, and
 * changes go to the server with `autoTranslate.saveSettings`. The panel doesn't write the
 * subscription itself: it only bridges the wait with `switching`. The language has a form of its
 * own, which takes the place of the plain label while `editing` is set.
 */
import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { escapeHTML } from '../platform/markup'
import { ReactiveVar } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { template } from '../platform/templates'
import type { RoomPanelData } from '../rooms/roomPanel'
import { defaultUserLanguage } from '../shell/document/language'
import { handleError } from '../shell/errors'
import { createForm } from '../shell/forms/createForm'
import { Form } from '../shell/forms/Form'
import { FormButtons } from '../shell/forms/FormButtons'
import { Select } from '../shell/forms/Select'
import { SwitchField } from '../shell/forms/SwitchField'
import { toast } from '../shell/overlays/toasts'
import { Panel, PanelBody } from '../shell/widgets/Panel'
import { RequiresPermission } from '../shell/widgets/RequiresPermission'
import { ToolButton } from '../shell/widgets/ToolButton'
import { AutoTranslate, primaryLanguage } from './AutoTranslate'
import type { SupportedLanguage, TranslationField } from './names'
import './translation.css'

const defaultLanguage = () => AutoTranslate.userLanguage() || defaultUserLanguage()

const TranslationPanel = template('autoTranslateFlexTab', {
  setup: (data: RoomPanelData) => {
    const languages = new ReactiveVar<SupportedLanguage[]>([])
    const editing = new ReactiveVar(false)
    /** The position of the switch while it is being saved. */
    const switching = new ReactiveVar<boolean | undefined>(undefined)
    // The names come in the user's language. Until they arrive, and also after a failure, there
    // are no options, so no current language is shown.
    realtime
      .call('autoTranslate.getSupportedLanguages', defaultLanguage())
      .then((list) => languages.set(list ?? []), handleError)

    // Undefined for a room without any translation setting, which then counts as switched off and
    // in the default language.
    const subscription = () => AutoTranslate.findSubscriptionByRid(data.rid)
    const options = () => languages.get().map(({ language, name }) => ({ value: language, label: name || language }))
    const optionOf = (code: string) => options().find(({ value }) => value === code)
    const current = () => {
      // Tries the exact code first and then its first part: "pt-BR" finds "pt" if the list has no
      // entry for Brazil. It is undefined if neither is there.
      const code = subscription()?.autoTranslateLanguage || defaultLanguage()
      return optionOf(code) ?? optionOf(primaryLanguage(code))
    }

    const save = (field: TranslationField, value: string) =>
      realtime.call('autoTranslate.saveSettings', data.rid, field, value, { defaultLanguage: defaultLanguage() })

    const form = createForm({
      load: () => ({ language: current()?.value ?? '' }),
      // Saves only a language from the list. Anything else, such as the empty value from before
      // the list came, gives an error message and `false`.
      save({ language }) {
        if (optionOf(language)) return save('autoTranslateLanguage', language)
        toast.error(t('Invalid_setting_s', escapeHTML(language)))
        return false
      },
      onSaved: () => editing.set(false),
    })

    return {
      form,
      options,
      current,
      isEditing: () => editing.get(),
      edit(on: boolean) {
        form.reset()
        editing.set(on)
      },
      // `??` and not `||`, because a switch that is just being turned off holds `false` and must
      // win over the subscription.
      isOn: () => switching.get() ?? Boolean(subscription()?.autoTranslate),
      async toggle(on: boolean) {
        // Kept before the wait, so that `forget` clears the room that was saved even if `data`
        // names another by then.
        const { rid } = data
        switching.set(on)
        // A saved switch overrules earlier choices for single messages. After a failure those
        // stay.
        await save('autoTranslate', on ? '1' : '0').then(() => AutoTranslate.forget(rid), handleError)
        // If the user turns it on and then quickly off, the end of the first call finds `false`
        // instead of `true` and leaves the newer position alone.
        if (switching.get() === on) switching.set(undefined)
      },
    }
  },
  view: (panel) => (
    <Panel>
      <PanelBody>
        <RequiresPermission permission="auto-translate">
          <SwitchField label={t('Automatic_Translation')} value={panel.isOn()} onChange={panel.toggle} />
          <Show
            when={panel.isEditing()}
            fallback={
              <div class="translation-language">
                <span class="pn-input__label">{t('Language')}</span>
                {panel.current()?.label}
                <ToolButton icon="edit" label={t('Edit')} onClick={() => panel.edit(true)} />
              </div>
            }
          >
            <Form form={panel.form}>
              <Select
                label={t('Language')}
                description={t('AutoTranslate_Change_Language_Description')}
                options={panel.options()}
                {...panel.form.field('language')}
              />
              <FormButtons form={panel.form} onCancel={() => panel.edit(false)} />
            </Form>
          </Show>
        </RequiresPermission>
      </PanelBody>
    </Panel>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    autoTranslateFlexTab: typeof TranslationPanel
  }
}
