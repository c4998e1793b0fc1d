/*
 * Offers the conference in the tab bar while the settings allow it, and opens its panel from the
 * link in a message. The button's class shows whether the user takes part or a conference is
 * running, judged by the room's timeout. The panel's code is imported through its template's name.
 */
import { onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { actionLinks } from '../../messages/actionLinks/actionLinks'
import type { RoomView } from '../../messages/roomView'
import { autorun, Dependency, session } from '../../platform/reactivity'
import { templatesFrom } from '../../platform/templates'
import { toast } from '../../shell/overlays/toasts'
import { TabBar } from '../../shell/TabBar'
import { takingPart, timeLeft } from './running'

/**
 * The passing of time changes no reactive value, so a timer reports it through this.
 */
const expiry = new Dependency()

const buttonClass = () => {
  const rid = session.get('openedRoom') ?? ''
  if (takingPart.get(rid)) return 'red'
  const left = timeLeft(rid)
  if (left <= 0) return ''
  expiry.depend()
  // Looks again when the time is up, or after a minute if that is sooner: 20,000 ms left means one
  // wait of 20 s, 90,000 means 60 s and then 30 s. The cap also keeps a far-off timeout within
  // what `setTimeout` can take; beyond that it would fire at once, over and over.
  const timer = setTimeout(() => expiry.changed(), Math.min(left, 60_000))
  onCleanup(() => clearTimeout(timer))
  return 'attention'
}

const joinFromMessage = (view: RoomView | undefined) => {
  // The message stays in the room after its conference, so the link has to check the time.
  if (timeLeft(session.get('openedRoom')) <= 0) return toast.info(t('Call Already Ended'))
  view?.members.tabBar.show(TabBar.getButton('video'))
}

export const registerConference = () => {
  templatesFrom(() => import('./ConferencePanel'), ['videoFlexTab'])
  actionLinks.register('joinJitsiCall', (_message, _params, view) => joinFromMessage(view))

  // Runs again when either setting changes, so the button comes, goes or gets other groups without
  // a reload.
  autorun(() => {
    if (!settings.get('Jitsi_Enabled')) return TabBar.removeButton('video')
    TabBar.addButton({
      id: 'video',
      groups: settings.get('Jitsi_Enable_Channels') ? ['direct', 'group', 'channel'] : ['direct', 'group'],
      i18nTitle: 'Video Chat',
      icon: 'video',
      template: 'videoFlexTab',
      width: 600,
      order: 12,
      class: buttonClass,
    })
    // Should this fail, joining tries again and tells the user.
    import('./conferenceApi').then(({ loadConferenceApi }) => loadConferenceApi()).catch(() => {})
  })
}
