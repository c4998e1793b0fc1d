import { Show } from 'solid-js'
import { title } from '../../foundation/data/checks'
import { wordsOf } from '../../messages/messageBody'
import { asTyped, renderMessageBody } from '../../messages/text/renderChain'
import { Markup } from '../../platform/markup'
import { type TextObject, TextObjectType } from './model'

/** The words of a button, a label or the like. */
export const plainText = (object: TextObject | undefined) => title(object?.text) ?? ''

const isMarkdown = (object: TextObject | undefined) => object?.type === TextObjectType.MARKDOWN

const markupOf = (object: TextObject) =>
  isMarkdown(object) ? renderMessageBody({ msg: object.text }) : asTyped(object.text)

/** Markdown is drawn as the text of a message is. */
export const TextBlock = (props: { text: TextObject | undefined }) => (
  <Show when={props.text}>
    {(text) => <Markup as="span" class={isMarkdown(text()) ? 'markdown' : undefined} html={markupOf(text())} />}
  </Show>
)

/** What a text reads as, without its formatting: options are filtered and found by their letters. */
export const labelText = (object: TextObject | undefined) => {
  if (!object || !isMarkdown(object)) return plainText(object)
  return title(wordsOf(markupOf(object)))!
}
