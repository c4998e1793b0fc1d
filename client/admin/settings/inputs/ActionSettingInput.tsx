/*
 * Draws a button that runs a server method instead of a field to edit. A click goes through
 * CallButton to `run`, which calls the method and shows the message it answers with. While the
 * section has unsaved changes the button is off and a hint asks to save first.
 */
import { Field } from '@parlonet/quenra'
import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { escapeHTML } from '../../../platform/markup'
import type { MethodName } from '../../../platform/methods'
import { realtime } from '../../../platform/realtime'
import { toast } from '../../../shell/overlays/toasts'
import { CallButton } from '../CallButton'
import type { ActionResult } from '../records'
import { type InputProps, textOf } from './common'

/**
 * The method's name is known only at run time, so the cast is there for the compiler.
 */
const run = async (method: string) => {
  const { message, params } = (await realtime.call(method as MethodName)) as ActionResult
  // The message is a text key, and the params fill its places as escaped strings: the number 3
  // goes in as "3". Without params the text is used as it is.
  toast.success(t(message, ...(params ?? []).map((param) => escapeHTML(String(param)))))
}

/** The setting's value names a method of the server, which works with the saved settings. */
export const ActionSettingInput = (props: InputProps) => (
  <>
    <Field.Row>
      <CallButton
        primary
        data-qa-setting-id={props.setting._id}
        disabled={props.disabled || props.sectionChanged}
        request={() => run(textOf(props))}
      >
        {t(props.setting.actionText ?? '')}
      </CallButton>
    </Field.Row>
    <Show when={props.sectionChanged}>
      <Field.Hint>{t('Save_to_enable_this_action')}</Field.Hint>
    </Show>
  </>
)
