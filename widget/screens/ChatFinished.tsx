import './notices.css'
import { Button } from '../controls/Button'
import { Icon } from '../controls/Icon'
import { Page } from '../frame/Page'
import { t } from '../languages/translate'
import { route } from '../state/router'
import { state } from '../state/store'

export default function ChatFinished() {
  return (
    <Page class="chat-finished">
      <Icon name="check" />
      <p class="chat-finished__greeting" dir="auto">
        {state.config.messages.conversationFinishedMessage || t('Thanks for talking with us')}
      </p>
      <p class="chat-finished__message" dir="auto">
        {state.config.messages.conversationFinishedText ||
          t('If you have any other questions, just press the button below to start a new chat.')}
      </p>
      <Button onClick={() => route('/')}>{t('New Chat')}</Button>
    </Page>
  )
}
