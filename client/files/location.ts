/*
 * Keeps the device's position in the session while maps are switched on, and lets the user post it
 * to a room. The watcher writes devicePosition with each reading and clears it on an error or when
 * watching stops. Sharing only reads that value, so without a current reading it does nothing, and
 * it posts only after the user has confirmed the map preview.
 */
import { onCleanup } from 'solid-js'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { mapPicture } from '../messages/text/mapView'
import { randomId } from '../platform/random'
import { autorun, session } from '../platform/reactivity'
import type { ActionContext } from '../rooms/composer/composerActions'
import { postMessage } from '../rooms/composer/delivery'
import { handleError } from '../shell/errors'
import { modal } from '../shell/overlays/modal'
import { warningOfOpenness } from './openness'

const forget = () => session.set('devicePosition', undefined)

/** Follows the device's position for as long as the server shows maps. */
export const watchPosition = () =>
  autorun(() => {
    const { geolocation } = navigator
    if (!settings.get('MapView_Enabled') || !settings.get('MapView_GMapsAPIKey') || !geolocation) return
    const watch = geolocation.watchPosition(
      ({ coords: { latitude, longitude } }) => session.set('devicePosition', { latitude, longitude }),
      forget,
      { enableHighAccuracy: true, maximumAge: 0, timeout: 10_000 },
    )
    // Also runs before the autorun repeats, so a changed setting leaves neither a second watch nor
    // a stale position.
    onCleanup(() => {
      geolocation.clearWatch(watch)
      forget()
    })
  })

export const shareLocation = ({ rid, tmid }: ActionContext) => {
  const position = session.get('devicePosition')
  if (!position) return
  const { latitude, longitude } = position
  const text = `${mapPicture(`${latitude},${longitude}`, 500)}<p>${warningOfOpenness(rid) ?? ''}</p>`
  modal.open({ title: t('Share_Location_Title'), text, html: true, showCancelButton: true }, () => {
    // GeoJSON puts the longitude first, the reverse of the text given to mapPicture.
    const location = { type: 'Point' as const, coordinates: [longitude, latitude] as [number, number] }
    postMessage({ _id: randomId(), rid, tmid, msg: '', location }).catch(handleError)
  })
}
