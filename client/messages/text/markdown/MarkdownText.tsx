import { escapeHTML, Markup } from '../../../platform/markup'
import { fillSlot, template } from '../../../platform/templates'
import { renderMessageBody, renderText } from '../renderChain'

/** Markdown outside messages: attachment fields, descriptions. */
export const MarkdownText = template('markdownText', {
  view: (_, data: { text: string | undefined }) => (
    <Markup class="markdown" dir="auto" html={renderText(escapeHTML(data.text ?? ''), ['code', 'markdown'])} />
  ),
})

/** Inline markdown: topics, announcements. */
export const InlineText = template('inlineText', {
  view: (_, data: { text: string | undefined }) => (
    <Markup
      as="span"
      class="markdown markdown--inline"
      html={renderText(escapeHTML(data.text ?? ''), ['code', 'markdown', 'emoji'])}
    />
  ),
})

/** A text that is drawn exactly like a message: a whole announcement. */
fillSlot('messageText', {
  view: (_, data) => <Markup class="markdown" dir="auto" html={renderMessageBody({ msg: data.text })} />,
})

declare module '../../../platform/templates' {
  interface Templates {
    markdownText: typeof MarkdownText
    inlineText: typeof InlineText
  }
}
