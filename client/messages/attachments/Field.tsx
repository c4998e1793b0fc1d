import { Show } from 'solid-js'
import { paragraph } from '../../foundation/data/checks'
import type { AttachmentField } from '../../foundation/data/records'
import { Include, type TemplateName, template } from '../../platform/templates'
import { MarkdownText } from '../text/markdown/MarkdownText'
import type { AttachmentData } from './attachmentRecord'

const templates = new Map<string, TemplateName>()

/** Lets an integration draw fields of its own type. Its template receives `field` and `message`. */
export const registerFieldTemplate = (type: string, name: TemplateName) => templates.set(type, name)

/** A labelled value in an attachment. */
export const Field = template('renderField', {
  view: (_, data: { field: AttachmentField; message: AttachmentData['parent'] }) => (
    <div class="attachment-field" classList={{ 'attachment-field-short': data.field.short === true }}>
      <Show when={data.field.type} fallback={<Plain field={data.field} />}>
        {(type) => (
          <Include
            name={templates.get(type())}
            data={{ field: data.field, message: data.message }}
            otherwise={<bdi>{paragraph(data.field.value)}</bdi>}
          />
        )}
      </Show>
    </div>
  ),
})

const Plain = (props: { field: AttachmentField }) => (
  <>
    <div class="attachment-field-title" dir="auto">
      {props.field.title}
    </div>
    <MarkdownText text={String(props.field.value ?? '')} />
  </>
)
