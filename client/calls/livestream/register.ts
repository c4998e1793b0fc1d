/*
 * Connects livestreams to the rest of the client. The panel and the player come through dynamic
 * imports, and clicking a stream's announcement opens the player. An autorun keeps the tab button
 * in step with the setting and the opened room.
 */
import { onCleanup } from 'solid-js'
import { callbacks } from '../../foundation/hooks'
import { settings } from '../../foundation/settings'
import { autorun, session } from '../../platform/reactivity'
import { templatesFrom } from '../../platform/templates'
import { TabBar } from '../../shell/TabBar'
import { streamingOptionsOf } from '../streamingOptions'

export const registerLivestream = () => {
  templatesFrom(() => import('./LivestreamPanel'), ['liveStreamTab'])
  callbacks.add('openBroadcast', (rid) => {
    const options = streamingOptionsOf(rid)
    // The stream may be gone by the time of the click, and then nothing opens.
    if (options.url) import('./StreamView').then(({ watchStream }) => watchStream(options))
  })

  autorun(() => {
    if (!settings.get('Livestream_enabled')) return TabBar.removeButton('livestream')
    const { type, id } = streamingOptionsOf(session.get('openedRoom'))
    // An address outside the video service has no `id`, so its button stays plain, with order 15
    // and a bar size of 4.
    const live = type === 'livestream' && id !== undefined
    TabBar.size = live ? 5 : 4
    // Needed when the setting is switched off, because that run returns before it sets a size.
    onCleanup(() => {
      TabBar.size = 4
    })
    TabBar.addButton({
      id: 'livestream',
      groups: ['channel', 'group'],
      i18nTitle: 'Livestream',
      icon: 'podcast',
      template: 'liveStreamTab',
      order: live ? -1 : 15,
      class: live ? 'live' : '',
    })
  })
}
