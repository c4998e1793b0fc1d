import { Show } from 'solid-js'
import type { AttachmentField } from '../../foundation/data/records'
import { filledWith } from '../../platform/markup'
import { MarkdownText } from '../text/markdown/MarkdownText'
import { asTyped } from '../text/renderChain'

/** A labelled value in an attachment. One with a type of its own shows its bare value. */
export const Field = (props: { field: AttachmentField }) => (
  <div class="attachment-field" classList={{ 'attachment-field-short': props.field.short === true }}>
    <Show when={!props.field.type} fallback={<bdi ref={filledWith(() => asTyped(String(props.field.value ?? '')))} />}>
      <div class="attachment-field-title" dir="auto">
        {props.field.title}
      </div>
      <MarkdownText text={String(props.field.value ?? '')} />
    </Show>
  </div>
)
