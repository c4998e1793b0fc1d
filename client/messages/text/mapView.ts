import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { escapeHTML } from '../../platform/markup'
import { anchor } from './anchor'
import { hide, type Step } from './rendering'

/** The markup of a map around a place, given as "latitude,longitude". */
export const mapPicture = (place: string, width: number) => {
  const key = encodeURIComponent(settings.get('MapView_GMapsAPIKey') ?? '')
  const query = `zoom=14&size=${width}x250&markers=color:gray%7Clabel:%7C${place}&key=${key}`
  const source = escapeHTML(`https://maps.googleapis.com/maps/api/staticmap?${query}`)
  return `<img src="${source}" alt="${escapeHTML(t('Shared_Location'))}" width="${width}" height="250">`
}

/** Renders a shared location as a link to a map, in place of the text. */
export const mapView = (): Step => {
  const key = settings.get('MapView_GMapsAPIKey')
  return (message) => {
    if (!message.location) return
    const [longitude, latitude] = message.location.coordinates.map(Number)
    const place = `${latitude},${longitude}`
    const name = escapeHTML(t('Shared_Location'))
    const label = key ? mapPicture(place, 250) : name
    message.html = hide(message, anchor(`https://maps.google.com/maps?daddr=${place}`, label), name)
  }
}
