/*
 * Builds the page on which users edit their own preferences and registers it as a template. Setup
 * creates one form from the load and save functions of the values module, and that form is handed
 * to the sections and fields, so they share a single set of values and changes. Sections with
 * logic of their own are separate components, and the short ones are written out in the view.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { template } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormSection } from '../../shell/forms/FormSection'
import { NumberField } from '../../shell/forms/NumberField'
import { TrueOrFalse } from '../../shell/forms/RadioGroup'
import { Select } from '../../shell/forms/Select'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { TextArea } from '../../shell/forms/TextArea'
import { Page, PageContent } from '../../shell/pages/Page'
import { RemovalList } from '../RemovalList'
import { globalPlaceholder } from './controls'
import { DataSection } from './DataSection'
import { MessagesSection } from './MessagesSection'
import { NotificationsSection } from './NotificationsSection'
import { SoundSection } from './SoundSection'
import { languageOptions, loadValues, savePreferences } from './values'

const PreferencesPage = template('accountPreferences', {
  setup: () => {
    const form = createForm({ keptAs: () => ['Preferences'], load: loadValues, save: savePreferences })
    const skipped = () => form.values().dontAskAgainList
    return {
      form,
      // The action becomes the value of the option, because askAgain gets that value back and
      // compares it with the actions.
      skippedQuestions: () => skipped().map(({ action, label }) => ({ value: action, label })),
      // Changes the list in the form only. The question stays skipped on the server until the form
      // is saved with the shorter list.
      askAgain(chosen: string) {
        // Filtering by action removes every entry that has it and builds a new array, so the list
        // held by the form is not altered in place.
        const others = skipped().filter(({ action }) => action !== chosen)
        form.set('dontAskAgainList', others)
      },
    }
  },

  // The save button sits in the page's header outside the Form element, which is why it is given
  // the form as a prop. The section for data downloads is hidden only by a setting of exactly
  // false, so it also shows while the setting is undefined.
  view: ({ form, skippedQuestions, askAgain }) => (
    <Page title={t('Preferences')} actions={<SubmitButton form={form} />}>
      <PageContent>
        <Form form={form} autocomplete="off" markChanges>
          <FormSection title={t('Localization')}>
            <Select label={t('Language')} options={languageOptions} {...form.field('language')} />
          </FormSection>
          <FormSection title={t('Global')}>
            <RemovalList label={t('Dont_ask_me_again_list')} options={skippedQuestions()} onRemove={askAgain} />
          </FormSection>
          <FormSection title={t('User_Presence')}>
            <TrueOrFalse label={t('Enable_Auto_Away')} {...form.field('enableAutoAway')} />
            <NumberField
              label={t('Idle_Time_Limit')}
              description={t('Idle_Time_Limit_Description')}
              min={0}
              placeholder={globalPlaceholder('idleTimeLimit')}
              {...form.field('idleTimeLimit')}
            />
          </FormSection>
          <NotificationsSection form={form} />
          <MessagesSection form={form} />
          <FormSection title={t('Sidebar')}>
            <TrueOrFalse label={t('Group_discussions')} {...form.field('sidebarShowDiscussion')} />
          </FormSection>
          <FormSection title={t('Highlights')}>
            <TextArea
              label={t('Highlights_List')}
              description={t('Highlights_How_To')}
              rows={6}
              {...form.field('highlights')}
            />
          </FormSection>
          <SoundSection form={form} />
          <Show when={settings.get('UserData_EnableDownload') !== false}>
            <DataSection />
          </Show>
        </Form>
      </PageContent>
    </Page>
  ),
})

declare module '../../platform/templates' {
  // Declaration merging makes the template known to the type checker. The key has to match the
  // name given to template() above.
  interface Templates {
    accountPreferences: typeof PreferencesPage
  }
}
