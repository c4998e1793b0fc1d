import { Show } from 'solid-js'
import { paragraph } from '../../foundation/data/checks'
import { renderMessageBody } from '../../messages/text/renderChain'
import { cleaned, Markup } from '../../platform/markup'
import { type TextObject, TextObjectType } from './model'

export const plainText = (object: TextObject | undefined) => paragraph(object?.text) ?? ''

const isMarkdown = (object: TextObject | undefined) => object?.type === TextObjectType.MARKDOWN

const markupOf = (object: TextObject | undefined) => renderMessageBody({ msg: object?.text })

/** Markdown is drawn as the text of a message is. */
export const TextBlock = (props: { text: TextObject | undefined }) => (
  <Show when={isMarkdown(props.text)} fallback={plainText(props.text)}>
    <Markup as="span" class="markdown" html={markupOf(props.text)} />
  </Show>
)

/** What a text reads as, without its formatting: options are filtered and found by their letters. */
export const labelText = (object: TextObject | undefined) => {
  if (!isMarkdown(object)) return plainText(object)
  const { body } = new DOMParser().parseFromString(cleaned(markupOf(object)), 'text/html')
  for (const mark of body.querySelectorAll('.copyonly')) mark.remove()
  return paragraph(body.textContent)!
}
