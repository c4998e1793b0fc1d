/*
 * Lays out the chat: the messages, a spinner while something loads, and a footer with the composer
 * and the options. All of it lies within the drop target, whose files go to uploadFiles. The
 * options menu is left out while nothing is on offer.
 */
import './chat.css'
import { Show } from 'solid-js'
import { uploadFiles } from '../../conversation/sending'
import { tellWhileWaiting } from '../../conversation/waiting'
import { Footer } from '../../frame/Footer'
import { MessageList } from '../../messages/MessageList'
import { state } from '../../state/store'
import { Composer } from './Composer'
import { FilesDropTarget } from './FilesDropTarget'
import { OptionsMenu } from './OptionsMenu'
import { offeredOptions } from './options'

export default function Chat() {
  // A component's body runs once per mounting, so this does not repeat when the state changes.
  tellWhileWaiting()
  return (
    <FilesDropTarget onUpload={uploadFiles}>
      <main class="chat__messages">
        <MessageList />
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
