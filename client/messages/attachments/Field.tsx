import { Show } from 'solid-js'
import { paragraph } from '../../foundation/data/checks'
import type { AttachmentField } from '../../foundation/data/records'
import { MarkdownText } from '../text/markdown/MarkdownText'

/** A labelled value in an attachment. One with a type of its own shows its bare value. */
export const Field = (props: { field: AttachmentField }) => (
  <div class="attachment-field" classList={{ 'attachment-field-short': props.field.short === true }}>
    <Show when={!props.field.type} fallback={<bdi>{paragraph(props.field.value)}</bdi>}>
      <div class="attachment-field-title" dir="auto">
        {props.field.title}
      </div>
      <MarkdownText text={String(props.field.value ?? '')} />
    </Show>
  </div>
)
