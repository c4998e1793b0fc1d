/*
 * Shows a single snippet on a page of its own, with its author, date, download link and code. The
 * state is two reactive values, the checked message and the error: `load` clears both, asks the
 * server and then fills one of them. The view shows the message if there is one, otherwise the
 * error with a retry, otherwise the loading sign. `Snippet` draws the message and falls back to
 * its plain text when `codeOf` finds no code.
 */
import { Match, Show, Switch } from 'solid-js'
import { checkMessage } from '../foundation/data/checks'
import type { MessageRecord } from '../foundation/data/records'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { getURL } from '../foundation/network/addresses'
import { APIClient } from '../foundation/network/rest'
import { admit } from '../messages/text/gate'
import { parseMessageNotEscaped } from '../messages/text/markdown/markdown'
import { revealed } from '../messages/text/rendering'
import { escapeHTML, Markup } from '../platform/markup'
import { autorun, ReactiveVar } from '../platform/reactivity'
import { latest } from '../platform/requests'
import { template } from '../platform/templates'
import { Avatar } from '../shell/look/Avatar'
import { Icon } from '../shell/look/Icon'
import { PageHeader } from '../shell/pages/PageHeader'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { Loading } from '../shell/widgets/Loading'
import './snippet.css'

/** The first piece of code in a text, highlighted. */
const codeOf = (text: string) => {
  const { tokens } = parseMessageNotEscaped({ html: escapeHTML(text), tokens: [] })
  const code = tokens.find((token) => token.text.includes('<code'))
  return code && admit(revealed({ html: code.text, tokens }))
}

/**
 * Encoding keeps the name a single path segment: 'a b/c?.txt' becomes 'a%20b%2Fc%3F.txt'.
 * Unencoded, the slash would split the path and the question mark would begin a query.
 */
const downloadAddress = ({ _id, snippetName }: MessageRecord) =>
  getURL(`/snippet/download/${encodeURIComponent(_id)}/${encodeURIComponent(snippetName ?? '')}`, { cdn: false })

const SnippetPage = template('snippetPage', {
  setup: (data: { snippetId: string }) => {
    const snippet = new ReactiveVar<MessageRecord | undefined>(undefined)
    const error = new ReactiveVar<unknown>(undefined)
    const request = latest((messageId: string) => APIClient.v1.get('chat.getSnippetedMessageById', { messageId }))
    // Serves both the first load and the retry button. Clearing both values first brings back the
    // loading sign, and the id is read anew on each run.
    const load = () => {
      snippet.set(undefined)
      error.set(undefined)
      request.run(data.snippetId).then(
        ({ message }) => {
          // The endpoint types its message as unknown, so only what `checkMessage` returns reaches
          // the view. A message that fails the check becomes an error, as otherwise the page would
          // go on loading forever.
          const checked = checkMessage(message)
          if (checked) snippet.set(checked)
          else error.set(new Error('error-invalid-message'))
        },
        (reason) => error.set(reason),
      )
    }
    autorun(load)
    return { snippet: () => snippet.get(), error: () => error.get(), load }
  },
  view: (page) => (
    <>
      <PageHeader rawSectionName={page.snippet()?.snippetName ?? ''} />
      <div class="pn-page snippet-page">
        <Switch fallback={<Loading />}>
          <Match when={page.snippet()}>{(snippet) => <Snippet message={snippet()} />}</Match>
          <Match when={page.error()}>
            <LoadFailed error={page.error()} onRetry={page.load} />
          </Match>
        </Switch>
      </div>
    </>
  ),
})

/**
 * Declared after the template that uses it, which works because the view reads this name only when
 * the page is drawn.
 */
const Snippet = (props: { message: MessageRecord }) => (
  <>
    <div class="snippet-page__about">
      <Avatar username={props.message.u.username} />
      <div class="pn-row__body">
        <b>{props.message.u.username}</b>
        <span class="pn-row__note">{t('Snippet_Added', DateFormat.formatDate(props.message.ts))}</span>
      </div>
      <a class="pn-button pn-button--small" href={downloadAddress(props.message)} target="_blank" rel="noopener">
        <Icon name="download" />
        {t('Download_Snippet')}
      </a>
    </div>
    <div class="body" dir="auto">
      <Show when={codeOf(props.message.msg)} fallback={<p class="snippet-page__text">{props.message.msg}</p>}>
        {(code) => <Markup html={code()} />}
      </Show>
    </div>
  </>
)

declare module '../platform/templates' {
  interface Templates {
    snippetPage: typeof SnippetPage
  }
}
