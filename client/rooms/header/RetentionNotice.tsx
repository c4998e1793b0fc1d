/*
 * Draws a warning paragraph for a room when retentionWarning returns a text, and nothing when the
 * room record is not there or the text is empty. The lookup fetches just t and retention, so
 * retentionWarning has to manage with those fields.
 */
import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { retentionWarning } from '../retention'

const warningOf = (rid: string) => {
  const room = ChatRoom.findOne(rid, { fields: { t: 1, retention: 1 } })
  return room && retentionWarning(room)
}

/** The retention policy notice at the start of a room. */
const RetentionNotice = template('retentionNotice', {
  view: (_, data: { rid: string }) => (
    <Show when={warningOf(data.rid)}>
      {(warning) => (
        <p class="start__purge-warning">
          <Icon name="warning" />
          {warning()}
        </p>
      )}
    </Show>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    retentionNotice: typeof RetentionNotice
  }
}
