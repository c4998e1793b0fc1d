import { paragraph } from '../../foundation/data/checks'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import type { MessageData } from '../../rooms/list/Messages'
import { Icon } from '../../shell/look/Icon'

/** The body of the message that announces a discussion in its parent room. */
export const DiscussionCreated = template('discussionCreated', {
  view: (_, data: MessageData) => (
    <>
      <Icon name="discussion" class="discussion-created__icon" />{' '}
      {t('discussion-created', { message: paragraph(data.msg.msg)! })}
    </>
  ),
})
