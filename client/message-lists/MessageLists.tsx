/*
 * Defines four side panel templates that list a room's messages: mentions of the user, stars, pins
 * and snippets. Each `setup` builds a pager for the room `rid` out of an endpoint to load from and
 * a selector for the matching records. The two must describe the same kind of message. The `view`
 * then hands the pager to `PagedMessages` with its own texts and class prefix.
 */
import { ownUser } from '../foundation/data/collections'
import { t } from '../foundation/language/texts'
import { fromEndpoint, messagePager } from '../messages/panel/messagePager'
import { PagedMessages } from '../messages/panel/PagedMessages'
import { accounts } from '../platform/accounts'
import { computed } from '../platform/reactivity'
import { template } from '../platform/templates'
import type { RoomPanelData } from '../rooms/roomPanel'
import { Panel } from '../shell/widgets/Panel'
import { PanelHeader } from '../shell/widgets/PanelHeader'

const Mentions = template('mentionsFlexTab', {
  setup: ({ rid }: RoomPanelData) => {
    const username = computed(() => ownUser()?.username)
    return {
      pager: messagePager({
        rid,
        load: fromEndpoint('chat.getMentionedMessages', rid),
        // The selector is a function, so the username is read when it is called and not fixed at
        // setup. While there is no user record it gives undefined instead of throwing.
        selector: () => ({ 'mentions.username': username() }),
      }),
    }
  },
  view: ({ pager }) => (
    <PagedMessages
      pager={pager}
      label={t('Mentions')}
      empty={t('No_mentions_found')}
      templatePrefix="mentions-"
      customClass="mentions"
      context="mentions"
    />
  ),
})

const Starred = template('starredMessages', {
  setup: ({ rid }: RoomPanelData) => ({
    pager: messagePager({
      rid,
      load: fromEndpoint('chat.getStarredMessages', rid),
      // `starred` holds one `{ _id }` for each user who starred the message, so this leaves out
      // messages that only others have starred.
      selector: () => ({ 'starred._id': accounts.userId() }),
    }),
  }),
  view: ({ pager }) => (
    <PagedMessages
      pager={pager}
      label={t('Starred_Messages')}
      empty={t('No_starred_messages')}
      templatePrefix="starred-"
    />
  ),
})

const Pinned = template('pinnedMessages', {
  setup: ({ rid }: RoomPanelData) => ({
    pager: messagePager({
      rid,
      load: fromEndpoint('chat.getPinnedMessages', rid),
      // A message whose type has become 'rm' is left out, even if its `pinned` is still true.
      selector: () => ({ pinned: true, t: { $ne: 'rm' } }),
    }),
  }),
  view: ({ pager }) => (
    <PagedMessages
      pager={pager}
      label={t('Pinned_Messages')}
      empty={t('No_pinned_messages')}
      templatePrefix="pinned-"
    />
  ),
})

const Snippets = template('snippetedMessages', {
  setup: ({ rid }: RoomPanelData) => ({
    pager: messagePager({
      rid,
      load: fromEndpoint('chat.getSnippetedMessages', rid),
      selector: () => ({ snippeted: true }),
      includeLoaded: true,
    }),
  }),
  // This view draws the panel and its header itself, so it also needs the template's data, whose
  // `tabBar` closes it.
  view: ({ pager }, data) => (
    <Panel>
      <PanelHeader icon="code" title={t('Snippet_Messages')} onClose={() => data.tabBar.close()} />
      <PagedMessages
        pager={pager}
        label={t('Snippet_Messages')}
        empty={t('No_snippet_messages')}
        templatePrefix="snippets-"
        groupable
      />
    </Panel>
  ),
})

/**
 * The keys must equal the names passed to `template` above, since the tab buttons refer to the
 * templates by these strings.
 */
declare module '../platform/templates' {
  interface Templates {
    mentionsFlexTab: typeof Mentions
    starredMessages: typeof Starred
    pinnedMessages: typeof Pinned
    snippetedMessages: typeof Snippets
  }
}
