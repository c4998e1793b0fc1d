import { escapeHTML, Markup } from '../../../platform/markup'
import { template } from '../../../platform/templates'
import { renderText } from '../renderChain'

/** Texts that aren't messages but are written like them: fields of attachments, descriptions. */
export const MarkdownText = template('markdownText', {
  view: (_, data: { text: string | undefined }) => (
    <Markup class="markdown" dir="auto" html={renderText(escapeHTML(data.text ?? ''), ['code', 'markdown'])} />
  ),
})

/** The same within a line: topics, announcements. */
export const InlineText = template('inlineText', {
  view: (_, data: { text: string | undefined }) => (
    <Markup
      as="span"
      class="markdown markdown--inline"
      html={renderText(escapeHTML(data.text ?? ''), ['code', 'markdown', 'emoji'])}
    />
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    markdownText: typeof MarkdownText
    inlineText: typeof InlineText
  }
}
