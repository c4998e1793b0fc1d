import './chat.css'
import { createMemo, Show } from 'solid-js'
import { loadMoreRoomMessages } from '../../conversation/history'
import { renderableMessages } from '../../conversation/messages'
import { uploadFiles } from '../../conversation/sending'
import { unreadAfter } from '../../conversation/unread'
import { tellWhileWaiting } from '../../conversation/waiting'
import { Footer } from '../../frame/Footer'
import { MessageList } from '../../messages/MessageList'
import { showFailure } from '../../state/alerts'
import { state } from '../../state/store'
import { Composer } from './Composer'
import { FilesDropTarget } from './FilesDropTarget'
import { OptionsMenu } from './OptionsMenu'
import { offeredOptions } from './options'

const loadOlder = () => loadMoreRoomMessages().catch(showFailure)

export default function Chat() {
  tellWhileWaiting()
  const lastRead = createMemo(unreadAfter)
  return (
    <FilesDropTarget onUpload={uploadFiles}>
      <main class="chat__messages">
        <MessageList
          messages={renderableMessages()}
          lastReadMessageId={lastRead()}
          typingUsernames={state.typing}
          onTop={loadOlder}
        />
        <Show when={state.loading}>
          <div class="spinner" />
        </Show>
      </main>
      <Footer
        options={
          <Show when={offeredOptions().length > 0}>
            <OptionsMenu options={offeredOptions()} />
          </Show>
        }
      >
        <Composer />
      </Footer>
    </FilesDropTarget>
  )
}
