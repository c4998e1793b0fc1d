import { createEffect, onCleanup } from 'solid-js'
import { lastingQuery, roomTypes } from '../../foundation/chat/roomTypes'
import { ChatSubscription } from '../../foundation/data/collections'
import { ReactiveVar, session } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { Include, type TemplateName } from '../../platform/templates'
import './drawer.css'
import { goHome } from '../layoutSwitch'
import { borrowFocus } from '../overlays/focus'
import { takeFocus } from '../overlays/keptKeys'

const opened = new ReactiveVar(false)

/** Returns from a non-room page to the room behind it. */
const leavePage = () => {
  if (roomTypes.isRoomRoute(router.name())) return
  const room = ChatSubscription.findOne({ rid: session.get('openedRoom') ?? '' }, { reactive: false })
  if (room) roomTypes.openRouteLink(room.t, room, lastingQuery())
  else goHome()
}

/** The panel over the rooms in the sidebar, which shows one menu at a time, such as the account's. */
export const SideNav = {
  /** Names the template of the menu. */
  setFlex(template: TemplateName | undefined, data: object = {}) {
    session.set('flex-nav-template', template)
    session.set('flex-nav-data', data)
  },

  getFlex: () => ({
    template: session.get('flex-nav-template'),
    data: session.get('flex-nav-data'),
  }),

  flexStatus: () => opened.get(),

  /** May be called before the sidebar exists, which then appears with the panel open. */
  openFlex: () => opened.set(true),

  closeFlex() {
    leavePage()
    opened.set(false)
  },
}

/** Shows the menu of some area in the sidebar, in place of the rooms. */
export const openSideMenu = (name: TemplateName) => {
  SideNav.setFlex(name)
  SideNav.openFlex()
}

/** Back and Forward close the menu of an area that they leave. */
const closeWithArea = () => {
  const area = router.path(`/${router.pattern()?.split('/')[1]}`)
  if (!location.pathname.startsWith(area)) opened.set(false)
}

export const SidePanel = () => {
  let panel!: HTMLDivElement
  createEffect(() => {
    if (!SideNav.flexStatus()) return
    borrowFocus(
      () => panel,
      () => takeFocus(panel.querySelector('input')),
    )
  })
  onCleanup(router.onBackOrForward(closeWithArea))
  onCleanup(() => {
    opened.set(false)
    SideNav.setFlex(undefined)
  })
  return (
    <div ref={panel} class="flex-nav" classList={{ 'animated-hidden': !SideNav.flexStatus() }}>
      <Include name={SideNav.getFlex().template} data={SideNav.getFlex().data} />
    </div>
  )
}
