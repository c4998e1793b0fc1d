/*
 * Edits a room's livestream: its message, its address and whether it is audio only. Saving and
 * clearing both go through `store`, which writes the options, brings the room's announcement in
 * line, reports success and then calls `onDone`. A failure at one step keeps the later ones from
 * running.
 */
import { roomTypes } from '../../foundation/chat/roomTypes'
import { t } from '../../foundation/language/texts'
import { oneAtATime } from '../../platform/requests'
import { handleError } from '../../shell/errors'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { SwitchField } from '../../shell/forms/SwitchField'
import { TextField } from '../../shell/forms/TextField'
import { toast } from '../../shell/overlays/toasts'
import { type StreamingOptions, streamingOptionsOf } from '../streamingOptions'
import { announceStream, saveStreamingOptions } from './saveStream'
import { parseStreamingSource } from './source'

export const SourceForm = (props: { rid: string; onDone: () => void }) => {
  const store = async (options: StreamingOptions) => {
    // Read before the first await, because props can change: if the panel moves to another room
    // meanwhile, the announcement still goes to the room that was saved.
    const { rid, onDone } = props
    await saveStreamingOptions(rid, options)
    await announceStream(rid, options)
    toast.success(t('Livestream_source_changed_succesfully'))
    onDone()
  }

  const form = createForm({
    keptAs: () => ['Livestream', props.rid, roomTypes.nameOf(props.rid)],
    load: () => {
      // The defaults stand in for undefined only. The message uses `||` below, so an empty one is
      // replaced by the standard text too.
      const { message, url = '', isAudioOnly = false } = streamingOptionsOf(props.rid)
      return { message: message || t('Livestream_not_found'), source: url, isAudioOnly }
    },
    save: ({ source, ...rest }) => store({ ...parseStreamingSource(source), ...rest, type: 'livestream' }),
  })
  // Empty options have no `url`, which makes `announceStream` take its own announcement back. The
  // form is reset only after success, so a failure keeps what was typed.
  const clear = oneAtATime(() => store({}).then(form.reset, handleError))
  const cancel = () => {
    form.reset()
    props.onDone()
  }

  return (
    <Form form={form}>
      <TextField
        label={t('Livestream_message_label')}
        placeholder={t('Livestream_not_found')}
        {...form.field('message')}
      />
      <TextField label={t('Livestream_source_label')} placeholder={t('Livestream_url')} {...form.field('source')} />
      <SwitchField label={t('Livestream_enable_audio_only')} {...form.field('isAudioOnly')} />
      <FormButtons form={form} onCancel={cancel}>
        <button type="button" class="pn-button" aria-disabled={clear.running()} onClick={clear.run}>
          {t('Clear')}
        </button>
      </FormButtons>
    </Form>
  )
}
