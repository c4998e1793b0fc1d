import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { escapeHTML } from '../../platform/markup'
import { anchor } from './anchor'
import { hide, type Step } from './rendering'

/** A place that somebody shared is a link to a map; its text doesn't show. */
export const mapView = (): Step => {
  const key = settings.get('MapView_GMapsAPIKey')
  return (message) => {
    if (!message.location) return
    const [longitude, latitude] = message.location.coordinates.map(Number)
    const place = `${latitude},${longitude}`
    const picture = `zoom=14&size=250x250&markers=color:gray%7Clabel:%7C${place}&key=${encodeURIComponent(key ?? '')}`
    const source = escapeHTML(`https://maps.googleapis.com/maps/api/staticmap?${picture}`)
    const name = escapeHTML(t('Shared_Location'))
    const label = key ? `<img src="${source}" alt="${name}" width="250" height="250">` : name
    message.html = hide(message, anchor(`https://maps.google.com/maps?daddr=${place}`, label), name)
  }
}
