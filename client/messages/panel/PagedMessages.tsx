import { splitProps } from 'solid-js'
import type { MessageRecord } from '../../foundation/data/records'
import { computed } from '../../platform/reactivity'
import { type MessageListData, Messages } from '../../rooms/list/Messages'
import { type MessageContext, messageContext } from '../../rooms/list/renderContext'
import { ListFrame } from '../../shell/lists/ListFrame'
import type { MessagePager } from './messagePager'
import './panelMessages.css'

interface Props extends Omit<MessageListData, keyof MessageContext> {
  pager: MessagePager
  /** The rows to show. The default is the pager's own. */
  messages?: MessageRecord[]
  label: string
  empty: string
  /** Required, since the room may show the same messages. */
  templatePrefix: string
}

/** The messages of a pager, filling a panel. Its other properties go to each message. */
export const PagedMessages = (props: Props) => {
  const [own, itemData] = splitProps(props, ['pager', 'messages', 'label', 'empty'])
  const context = computed(() => messageContext(own.pager.rid))
  return (
    <ListFrame of={own}>
      <ul class="panel-messages" aria-label={own.label}>
        <Messages
          groupable={false}
          {...itemData}
          messages={own.messages ?? own.pager.messages()}
          u={context().u}
          room={context().room}
          subscription={context().subscription}
          settings={context().settings}
        />
      </ul>
    </ListFrame>
  )
}
