import type { MessageRecord } from '../foundation/records'
import { Markup } from '../platform/markup'
import { template } from '../platform/templates'
import { renderMessageBody } from './renderChain'

export const Message = template('message', {
  view: (
    _,
    data: { msg: MessageRecord; previous?: MessageRecord; isFirstUnread?: boolean; isHighlighted?: boolean },
  ) => (
    <li id={data.msg._id} class="message" style={{ padding: '6px 20px', background: data.isHighlighted ? '#ffd' : '' }}>
      {data.isFirstUnread && <hr />}
      <b>{data.msg.u.name}</b> <Markup as="div" class="body" html={renderMessageBody(data.msg)} />
    </li>
  ),
})
