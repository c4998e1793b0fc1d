/*
 * Shows the end of a conversation: the messages if there are any to draw, or else a check mark,
 * then two texts and a button for a new chat. Each text comes from the configuration, and an empty
 * one gives way to the translated default.
 */
import './notices.css'
import { Show } from 'solid-js'
import { Button } from '../controls/Button'
import { Icon } from '../controls/Icon'
import { clearMessages } from '../conversation/history'
import { renderableMessages } from '../conversation/messages'
import { Page } from '../frame/Page'
import { t } from '../languages/translate'
import { MessageList } from '../messages/MessageList'
import { route } from '../state/router'
import { state } from '../state/store'

const startAnew = () => {
  // Cleared before the route changes, so that the new chat doesn't begin with the messages of the
  // old one.
  clearMessages()
  route('/')
}

export default function ChatFinished() {
  return (
    <Page class="chat-finished">
      <Show when={renderableMessages().length > 0} fallback={<Icon name="check" />}>
        <MessageList />
      </Show>
      <p class="chat-finished__greeting" dir="auto">
        {state.config.messages.conversationFinishedMessage || t('Thanks for talking with us')}
      </p>
      <p class="chat-finished__message" dir="auto">
        {state.config.messages.conversationFinishedText ||
          t('If you have any other questions, just press the button below to start a new chat.')}
      </p>
      <Button onClick={startAnew}>{t('New Chat')}</Button>
    </Page>
  )
}
