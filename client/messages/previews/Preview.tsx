import type { Component } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { contained } from '../../platform/reactivity'
import { fillSlot } from '../../platform/templates'
import { LinkCard } from './LinkCard'
import './previews.css'
import { type PreviewData, widgetFor } from './urlEntry'
import { AudioWidget, FrameWidget, ImageWidget, MusicWidget, PlayerFrameWidget, VideoWidget } from './widgets'

/** An entry may name its widget, but no other template of the client. */
const widgets = new Map<string, Component<PreviewData>>([
  ['oembedImageWidget', ImageWidget],
  ['oembedAudioWidget', AudioWidget],
  ['oembedVideoWidget', VideoWidget],
  ['oembedYoutubeWidget', PlayerFrameWidget],
  ['oembedFrameWidget', FrameWidget],
  ['oembedSpotifyWidget', MusicWidget],
  ['oembedUrlWidget', LinkCard],
])

/**
 * The preview of one URL in a message. Its data comes from other sites, so a preview that fails to render is omitted.
 */
fillSlot('oembedBaseWidget', {
  view: (_, data) => contained(() => <Dynamic component={widgets.get(widgetFor(data))} {...data} />),
})
