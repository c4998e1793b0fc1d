import { Show } from 'solid-js'
import { Include, type TemplateName, template } from '../../platform/templates'
import { MarkdownText } from '../text/markdown/MarkdownText'
import type { AttachmentField } from './attachmentRecord'

const templates = new Map<string, TemplateName>()

/** Draws the fields of a type by a template of their own, which gets the `field` and the `message` around it. */
export const registerFieldTemplate = (type: string, name: TemplateName) => templates.set(type, name)

/** One of the facts that a card lists. */
export const Field = template('renderField', {
  setup: (_: { field: AttachmentField }, instance) => ({ message: instance.parent?.parent?.data }),
  view: ({ message }, data) => (
    <div class="attachment-field" classList={{ 'attachment-field-short': data.field.short === true }}>
      <Show when={data.field.type} fallback={<Plain field={data.field} />}>
        {(type) => (
          <Include
            name={templates.get(type())}
            data={{ field: data.field, message }}
            otherwise={<bdi>{data.field.value}</bdi>}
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
