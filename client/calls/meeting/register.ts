/*
 * Ties the meeting panel to the tab bar: its template comes from a dynamic import, and an autorun
 * adds or removes the button as the settings and the opened room's streaming options say.
 */
import { settings } from '../../foundation/settings'
import { autorun, session } from '../../platform/reactivity'
import { templatesFrom } from '../../platform/templates'
import { TabBar } from '../../shell/TabBar'
import { streamingOptionsOf } from '../streamingOptions'

const groupsByType = [
  ['d', 'direct'],
  ['p', 'group'],
  ['c', 'channel'],
] as const

export const registerMeeting = () => {
  templatesFrom(() => import('./MeetingPanel'), ['videoFlexTabBbb'])

  autorun(() => {
    if (!settings.get('bigbluebutton_Enabled')) return TabBar.removeButton('bbb_video')
    const live = streamingOptionsOf(session.get('openedRoom')).type === 'call'
    // With only `d` and `c` enabled, groups is ['direct', 'channel'], in the order of the table. A
    // running call moves the button from order 15 to -1.
    TabBar.addButton({
      id: 'bbb_video',
      groups: groupsByType.filter(([type]) => settings.get(`bigbluebutton_enable_${type}`)).map(([, group]) => group),
      i18nTitle: 'BBB Video Chat',
      icon: 'video',
      template: 'videoFlexTabBbb',
      width: 600,
      order: live ? -1 : 15,
      class: live ? 'live' : '',
    })
  })
}
