import { Show } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { Include, template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'

/** Previews a message that is being replied to. */
export const ReplyPreview = template('messageBoxReplyPreview', {
  view: (_, data: { message: MessageRecord; inThread: boolean; onCancel: () => void }) => (
    <div class="reply-preview">
      <div class="reply-preview__message">
        <Show when={data.inThread}>
          <div class="reply-preview__thread">{t('Reply_in_thread')}</div>
        </Show>
        <b class="pn-line">{(settings.get('UI_Use_Real_Name') && data.message.u.name) || data.message.u.username}</b>
        <div class="reply-preview__text" dir="auto">
          <Include name="inlineText" data={{ text: data.message.e2e === 'pending' ? '******' : data.message.msg }} />
        </div>
      </div>
      <button
        type="button"
        class="pn-tool pn-tool--small cancel-reply"
        aria-label={t('Remove')}
        onClick={() => data.onCancel()}
      >
        <Icon name="cross" />
      </button>
    </div>
  ),
})
