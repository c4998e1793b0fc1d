/*
 * Reads from a URL entry what its preview shows, and which widget draws it. Title, description and
 * image each come from the first field that is filled, with the Open Graph ones ahead of the
 * others.
 */
import type { UrlEntry } from '../../foundation/data/records'
import type { MessageContext } from '../../rooms/list/renderContext'
import { musicService } from './musicLinks'

/** The data of a preview widget. */
export interface PreviewData extends UrlEntry {
  settings: MessageContext['settings']
}

export const titleOf = ({ meta = {} }: UrlEntry) => meta.ogTitle || meta.twitterTitle || meta.title || meta.pageTitle

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#x27': "'", '#39': "'", '#x60': '`' }

/**
 * The lookbehind lets a trailing run match only from its start, so long runs are not scanned again
 * and again. `Object.hasOwn` leaves "&constructor;" as it is.
 */
export const descriptionOf = ({ meta = {} }: UrlEntry) =>
  (meta.ogDescription || meta.twitterDescription || meta.description)
    ?.replace(/^[\s“]+|(?<![\s”])[\s”]+$/g, '')
    .replace(/&(#?\w+);/g, (entity, name) => (Object.hasOwn(entities, name) ? entities[name] : entity))

/** A page may give its image's URL without a protocol or host. */
export const imageOf = ({ meta = {}, parsedUrl }: UrlEntry) => {
  const image = meta.ogImage?.replaceAll('&amp;', '&') || meta.twitterImage || meta.msapplicationTileImage
  if (!image?.startsWith('/') || !parsedUrl) return image
  // This has to come before the host is added: "//cdn/a" already names its host and lacks only
  // "https:", while "/a.png" needs both.
  if (image.startsWith('//')) return parsedUrl.protocol + image
  return parsedUrl.host ? `${parsedUrl.protocol}//${parsedUrl.host}${image}` : image
}

/**
 * The order decides. Music wins even over a widget named by the entry, and that name is returned
 * unchecked: the map in Preview.tsx limits it.
 */
export const widgetFor = ({ meta = {}, headers, parsedUrl, _overrideTemplate }: UrlEntry) => {
  const type = headers?.contentType ?? ''
  const isMusic = ['music.song', 'music.album'].includes(meta.ogType ?? '') && parsedUrl?.host === musicService.host
  if (isMusic) return 'oembedSpotifyWidget'
  if (_overrideTemplate) return _overrideTemplate
  if (type.includes('image/')) return 'oembedImageWidget'
  if (type.includes('audio/')) return 'oembedAudioWidget'
  if (type.includes('video/') || meta.twitterPlayerStreamContentType?.includes('video/')) return 'oembedVideoWidget'
  return meta.oembedHtml ? 'oembedFrameWidget' : 'oembedUrlWidget'
}
