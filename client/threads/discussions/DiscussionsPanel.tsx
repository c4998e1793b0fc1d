/*
 * Fills the discussions tab of a room: setup makes a pager from the room's id, and the view hands
 * it to the shared paged list.
 */
import { t } from '../../foundation/language/texts'
import { fromEndpoint, messagePager } from '../../messages/panel/messagePager'
import { PagedMessages } from '../../messages/panel/PagedMessages'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'

/** The messages of a room from which discussions were started. */
const DiscussionsPanel = template('discussionsTabbar', {
  setup: ({ rid }: RoomPanelData) => ({
    pager: messagePager({
      rid,
      // A message belongs here as soon as it has a drid, whatever the value.
      selector: () => ({ drid: { $exists: true } }),
      includeLoaded: true,
      load: fromEndpoint('chat.getDiscussions', rid),
    }),
  }),
  view: ({ pager }) => (
    <PagedMessages
      pager={pager}
      label={t('Discussions')}
      empty={t('No_discussions_yet')}
      templatePrefix="discussions-"
    />
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    discussionsTabbar: typeof DiscussionsPanel
  }
}
