import { onCleanup } from 'solid-js'
import { callbacks } from '../foundation/hooks'
import { prefers } from '../foundation/users/preferences'
import { mediaQuery } from '../platform/mediaQuery'
import { autorun, ReactiveVar } from '../platform/reactivity'
import { router } from '../platform/router'
import type { Slot } from '../platform/templates'
import { ParlonetTabBar } from '../shell/TabBar'
import { RoomManager } from './RoomManager'

export const isNarrow = mediaQuery('(max-width: 500px)')

/** What every panel beside a room is given, besides the header data of its tab bar. */
export interface RoomPanelData {
  tabBar: ParlonetTabBar
  rid: string
  /** The username whose card the members panel shows. */
  userDetail?: string
  /** The group that was mentioned: "all" or "here". */
  groupDetail?: string
  clearUserDetail?(): void
}

interface Detail {
  username?: string
  group?: string
}

/** The state of the panel beside one room. */
export const createRoomPanel = (rid: string) => {
  const tabBar = new ParlonetTabBar()
  tabBar.showGroup(router.name()!)
  // A room whose type changes moves to another route.
  autorun(() => {
    if (RoomManager.shownRoom() === rid) tabBar.showGroup(router.name()!)
  })
  const detail = new ReactiveVar<Detail>({})

  const exit = `close-panel-${rid}`
  const closeIfNarrow = () => {
    if (isNarrow()) tabBar.closeUnlessItAsks()
  }
  callbacks.add('roomExit', closeIfNarrow, callbacks.priority.HIGH, exit)
  onCleanup(() => callbacks.remove('roomExit', exit))

  return {
    tabBar,
    /** Opens a thread, at one of its replies if that is named. */
    showThread(mid: string, jump?: string) {
      tabBar.open('thread', { mid, jump, label: 'Threads', icon: 'thread' })
    },
    /** Opens the members panel: on a user's card, on the members of a mentioned group, or on the full list. */
    showMembers(wanted?: Detail) {
      if (wanted) detail.set(wanted)
      tabBar.open({ id: 'members-list', template: 'membersList' }, { label: 'Members_List', icon: 'team' })
    },
    data: {
      rid,
      get userDetail() {
        return detail.get().username
      },
      get groupDetail() {
        return detail.get().group
      },
      clearUserDetail: () => detail.set({}),
    },
    closeIfPreferred() {
      if (prefers('hideFlexTab')) tabBar.closeUnlessItAsks()
    },
  }
}

declare module '../platform/templates' {
  interface Templates {
    membersList: Slot<RoomPanelData>
  }
}
