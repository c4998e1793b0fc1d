/*
 * Lists the suggested answers for one room, page by page, and puts a picked one into that room's
 * composer. `setup` builds the pager and `pick` around the room's id, and `view` draws a row for
 * each suggestion that passes its text to `pick`.
 */
import { paragraph, record, wholeText } from '../../foundation/data/checks'
import { t } from '../../foundation/language/texts'
import { pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { composerFor } from '../../rooms/composer/composers'
import { replaceText } from '../../rooms/composer/textField'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { PagedList } from '../../shell/lists/PagedList'
import { Icon } from '../../shell/look/Icon'
import { fetchPage } from '../fetchPage'

/**
 * Describes a row by `msg` alone, the one field that the panel reads.
 */
const checkAnswer = record<{ msg: string }>([[wholeText, 'msg']], ['msg'])

/** The answers that the server suggests for a chat. One that is picked goes into the composer, to be edited there. */
const ExternalSearch = template('externalSearch', {
  setup: ({ rid, tabBar }: RoomPanelData) => ({
    suggestions: pager((offset) => fetchPage(`livechat/messages.external/${rid}`, 'messages', offset, {}, checkAnswer)),
    // The range from 0 to the field's length covers all that was typed, so the answer replaces a
    // draft and is not added to it.
    pick(text: string) {
      // A panel that covers the page would hide the composer that is about to be filled.
      tabBar.closeIfCovering()
      const composer = composerFor(rid)
      const { input } = composer
      if (input) replaceText(input, 0, input.value.length, text)
      // It waits for whoever has yet to take the chat.
      else composer.set(text)
    },
  }),
  view: ({ suggestions, pick }) => (
    <PagedList label={t('Knowledge_Base')} pager={suggestions} moreText={t('Show_more')}>
      {(suggestion) => (
        <div class="pn-row">
          <button
            type="button"
            class="pn-tool pick-message"
            title={t('Use_this_answer')}
            aria-label={t('Use_this_answer')}
            onClick={() => pick(suggestion().msg)}
          >
            <Icon name="edit" />
          </button>
          <p class="pn-row__body" dir="auto">
            {paragraph(suggestion().msg)}
          </p>
        </div>
      )}
    </PagedList>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    externalSearch: typeof ExternalSearch
  }
}
