/*
 * Holds the form fields that both webhook editors draw, with the helpers for their labels and
 * hints. Each group takes the form and connects its inputs by spreading `form.field(name)`, so the
 * values stay in the form and the groups keep no state. Only the script group does more, as
 * editing the script also clears the error reported for it.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'
import { CodeBox } from '../../shell/forms/CodeBox'
import type { FormState } from '../../shell/forms/createForm'
import { TrueOrFalse } from '../../shell/forms/RadioGroup'
import { TextField } from '../../shell/forms/TextField'
import { Notice } from '../../shell/widgets/Notice'
import { Labelled } from '../parts'
import './editors.css'
import type { Values } from './values'

interface Props {
  /**
   * Narrowed to the two members used here and to the values that both editors share, so the
   * outgoing editor can pass its larger form as well.
   */
  form: Pick<FormState<Values>, 'field' | 'values'>
}

/**
 * Expects a label that is already translated, not a key.
 */
export const optional = (label: string) => `${label} (${t('optional')})`

/** Several notes under a field. They are our own texts, and may hold markup. */
export const hints = (...lines: string[]) => <For each={lines}>{(line) => <Markup html={line} />}</For>

export const destinationHint = () =>
  t('Start_with_s_for_user_or_s_for_channel_Eg_s_or_s', '@', '#', '@john', '#general')

/**
 * A blank name does not stop a save: neither editor's check looks at it, and it is then left out
 * of what is sent.
 */
export const EnabledAndName = (props: Props) => (
  <>
    <TrueOrFalse label={t('Enabled')} {...props.form.field('enabled')} />
    <TextField
      label={optional(t('Name'))}
      placeholder={t('Optional')}
      description={t('You_should_name_it_to_easily_manage_your_integrations')}
      {...props.form.field('name')}
    />
  </>
)

/**
 * The username is the one field here that the checks require, and the outgoing editor waives it
 * when the webhook impersonates the user. These four also feed the example message once a field is
 * left.
 */
export const SenderFields = (props: Props) => (
  <>
    <TextField
      label={t('Post_as')}
      verbatim
      description={`${t('Choose_the_username_that_this_integration_will_post_as')} ${t('Should_exists_a_user_with_this_username')}`}
      {...props.form.field('username')}
    />
    <TextField
      label={optional(t('Alias'))}
      placeholder={t('Optional')}
      description={t('Choose_the_alias_that_will_appear_before_the_username_in_messages')}
      {...props.form.field('alias')}
    />
    <TextField
      type="url"
      label={optional(t('Avatar_URL'))}
      placeholder={t('Optional')}
      description={`${t('You_can_change_a_different_avatar_too')} ${t('Should_be_a_URL_of_an_image')}`}
      {...props.form.field('avatar')}
    />
    <TextField
      label={optional(t('Emoji'))}
      placeholder={t('Optional')}
      verbatim
      description={hints(`${t('You_can_use_an_emoji_as_avatar')} ${t('Example_s', ':ghost:')}`)}
      {...props.form.field('emoji')}
    />
  </>
)

export const ScriptFields = (props: Props) => {
  // The code box gets its value and handler separately instead of a spread field, because one edit
  // has to change two values.
  const edit = (script: string) => {
    props.form.field('script').onChange(script, true)
    // The server's report was about the script as it was stored.
    props.form.field('scriptError').onChange(undefined)
  }
  // The condition yields the error object itself, which is why the inner function can read its
  // name and message. Switching the script off hides the report without clearing it, so switching
  // it on again brings it back.
  return (
    <>
      <TrueOrFalse label={t('Script_Enabled')} {...props.form.field('scriptEnabled')} />
      <Labelled label={t('Script')} changed={props.form.field('script').changed}>
        <CodeBox label={t('Script')} value={props.form.values().script} onChange={edit} />
      </Labelled>
      <Show when={props.form.values().scriptEnabled && props.form.values().scriptError}>
        {(error) => (
          <Notice error>
            <strong>{error().name}</strong>
            <pre class="integration-script__error">{error().message}</pre>
          </Notice>
        )}
      </Show>
    </>
  )
}
