import { Show } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { displayName } from '../../foundation/users/people'
import { Include, template } from '../../platform/templates'
import { ToolButton } from '../../shell/widgets/ToolButton'

/** Previews a message that is being replied to. */
export const ReplyPreview = template('messageBoxReplyPreview', {
  view: (_, data: { message: MessageRecord; inThread: boolean; onCancel: () => void }) => (
    <div class="reply-preview">
      <div class="reply-preview__message">
        <Show when={data.inThread}>
          <div class="reply-preview__thread">{t('Reply_in_thread')}</div>
        </Show>
        <b class="pn-line">{displayName(data.message.u)}</b>
        <div class="reply-preview__text" dir="auto">
          <Include name="inlineText" data={{ text: data.message.e2e === 'pending' ? '******' : data.message.msg }} />
        </div>
      </div>
      <ToolButton icon="cross" label={t('Remove')} class="pn-tool--small cancel-reply" onClick={data.onCancel} />
    </div>
  ),
})
