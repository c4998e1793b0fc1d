import { escapeHTML, Markup } from '../../platform/markup'
import { template } from '../../platform/templates'
import { renderText } from '../renderChain'

/** Texts that aren't messages but are written like them: topics, announcements, fields of attachments, descriptions. */
export const MarkdownText = template('ParlonetMarkdown', {
  view: (_, data: { text: string | undefined }) => (
    <Markup class="markdown" html={renderText(escapeHTML(data.text ?? ''), ['code', 'markdown'])} />
  ),
})

/** The same within a line, where the writer's own lines don't count. */
export const MarkdownLine = template('ParlonetMarkdownInline', {
  view: (_, data: { text: string | undefined; emoji?: boolean }) => (
    <Markup
      as="span"
      class="markdown markdown--inline"
      html={renderText(escapeHTML(data.text ?? ''), ['code', 'markdown', ...(data.emoji ? (['emoji'] as const) : [])])}
    />
  ),
})
