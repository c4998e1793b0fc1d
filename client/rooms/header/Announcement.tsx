import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { Include, type Slot } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { modal } from '../../shell/overlays/modal'

/** The first line of a room's announcement. A click shows all of it, or the broadcast that it announces. */
export const Announcement = (props: { rid: string }) => {
  const room = () => ChatRoom.findOne(props.rid, { fields: { announcement: 1, announcementDetails: 1 } })

  const open = ({ target }: MouseEvent) => {
    const { announcement: text, announcementDetails } = room()!
    // The name comes from the room's owner, who must not reach the other hooks.
    if (announcementDetails?.callback === 'openBroadcast') callbacks.run('openBroadcast', props.rid)
    else if (!(target as Element).closest('a[href]')) {
      const buttons = { showConfirmButton: false, showCancelButton: true, cancelButtonText: t('Close') }
      modal.open({ title: t('Announcement'), content: 'messageText', data: { text }, ...buttons })
    }
  }

  return (
    <Show when={room()?.announcement}>
      <div class="announcement" data-style={room()?.announcementDetails?.style} onClick={open}>
        <div class="pn-line">
          <Include name="inlineText" data={{ text: room()?.announcement?.replace(/\n/g, ' ') }} />
        </div>
        <button type="button" class="pn-tool pn-tool--small" aria-label={t('Announcement')} aria-haspopup="dialog">
          <Icon name="resize-full-alt" />
        </button>
      </div>
    </Show>
  )
}

declare module '../../platform/templates' {
  interface Templates {
    messageText: Slot<{ text: string }>
  }
}
