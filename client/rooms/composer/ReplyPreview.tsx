/*
 * Fills the reply preview slot with the author and text of the quoted message, under a thread
 * label if the caller asks for one. The view reads a reactive value, so a message that is fetched
 * later takes the place of the one handed in.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { displayName } from '../../foundation/users/people'
import { ReactiveVar } from '../../platform/reactivity'
import { fillSlot, Include } from '../../platform/templates'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { fetchQuoted } from './ChatMessages'

/** Previews a message that is being replied to. */
fillSlot('messageBoxReplyPreview', {
  setup: ({ message }) => {
    // Starts with the message as given, so there is an author to show before the text is here. A
    // fetch that finds nothing leaves it as it was.
    const quoted = new ReactiveVar(message)
    // What it says isn't stored with a draft.
    if (!message.msg) fetchQuoted(message._id).then((found) => quoted.set(found ?? message), console.warn)
    return { quoted: () => quoted.get() }
  },
  view: ({ quoted }, data) => (
    <div class="reply-preview">
      <div class="reply-preview__message">
        <Show when={data.inThread}>
          <div class="reply-preview__thread">{t('Reply_in_thread')}</div>
        </Show>
        <b class="pn-line">{displayName(quoted().u)}</b>
        <div class="reply-preview__text" dir="auto">
          <Include name="inlineText" data={{ text: quoted().e2e === 'pending' ? '******' : quoted().msg }} />
        </div>
      </div>
      <ToolButton icon="cross" label={t('Remove')} class="pn-tool--small cancel-reply" onClick={data.onCancel} />
    </div>
  ),
})
