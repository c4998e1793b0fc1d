/*
 * Draws the previews of pictures, sound, video, embedded pages and music. Each widget hands its
 * entry, a heading and its content to `Collapsible`, which decides whether the content is open and
 * offers the toggle. Heading links are made by `Line`, which passes their addresses through
 * `safeAddress`. Foreign pages and markup go to `Frame` and `Embedded`.
 */
import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { safeAddress } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { Icon } from '../../shell/look/Icon'
import { loadsByItself, Player } from '../attachments/Media'
import { OutsideLink } from '../attachments/OutsideLink'
import { SentPicture } from '../attachments/SentPicture'
import { Embedded, Frame } from './Embedded'
import { musicService } from './musicLinks'
import { type PreviewData, titleOf } from './urlEntry'

interface Collapsible {
  /**
   * Besides the content, the entry brings the `collapsed` flag and the user's settings, which both
   * take part in the starting state.
   */
  data: PreviewData
  /** Stays visible beside the toggle. */
  heading: JSX.Element
  /**
   * Read only while the preview is open. A closed one therefore creates no picture, player or
   * frame, and opening it again builds them afresh.
   */
  children: JSX.Element
  /** Overrides the user's preference. */
  collapsedByDefault?: boolean
}

const Collapsible = (props: Collapsible) => {
  // Undefined until the first click. From then on the user's choice outranks everything else, for
  // as long as this widget stays on the page.
  const choice = new ReactiveVar<boolean | undefined>(undefined)
  // The first value that is set wins, and `??` lets false count as set. `MusicWidget` passes
  // false, so it starts open even if the preference is to collapse, but a `collapsed` of true in
  // the entry still closes it.
  const isCollapsed = () =>
    choice.get() ?? props.data.collapsed ?? props.collapsedByDefault ?? props.data.settings.collapseMediaByDefault
  return (
    <Show when={props.data.parsedUrl}>
      <blockquote class="message-oembed">
        <div class="attachment-title">
          <div class="oembed-heading">{props.heading}</div>
          <button
            type="button"
            class="collapse-switch"
            aria-expanded={!isCollapsed()}
            aria-label={t('Preview')}
            onClick={() => choice.set(!isCollapsed())}
          >
            <Icon name={isCollapsed() ? 'right-dir' : 'down-dir'} />
          </button>
        </div>
        <Show when={!isCollapsed()}>{props.children}</Show>
      </blockquote>
    </Show>
  )
}

/** A line of a heading, drawn only when it has both a name and an address. */
const Line = (props: { class: string; name: string | undefined; to: string | undefined }) => (
  <Show when={props.name && props.to}>
    <div class={`${props.class} pn-line`}>
      <OutsideLink to={safeAddress(props.to)}>{props.name}</OutsideLink>
    </div>
  </Show>
)

/**
 * Links to the page itself unless `to` is given; `VideoWidget` gives the address that it plays.
 */
const Host = (props: { data: PreviewData; to?: string }) => (
  <Line class="oembed-source" name={props.data.parsedUrl?.host} to={props.to ?? props.data.url} />
)

/**
 * Collapsing and waiting are separate: if the user's preferences ask for both, one click opens the
 * preview and a second one loads the picture.
 */
export const ImageWidget = (data: PreviewData) => (
  <Collapsible data={data} heading={<Host data={data} />}>
    <SentPicture
      address={data.url}
      type={data.headers?.contentType}
      waits={!loadsByItself(data)}
      class="inline-image"
      label="click to load"
    >
      <OutsideLink to={safeAddress(data.url)}>
        <img class="gallery-item inline-image" src={safeAddress(data.url)} alt={t('Image')} loading="lazy" />
      </OutsideLink>
    </SentPicture>
  </Collapsible>
)

export const AudioWidget = (data: PreviewData) => (
  <Collapsible data={data} heading={<Host data={data} />}>
    <Player kind="audio" path={data.url} type={data.headers?.contentType} data={data} />
  </Collapsible>
)

export const VideoWidget = (data: PreviewData) => {
  // A page of type "text/html" may name a "video/mp4" stream in its metadata. The stream and its
  // type then go before the page's own address and type.
  const url = () => data.meta?.twitterPlayerStream || data.url
  const type = () => data.meta?.twitterPlayerStreamContentType || data.headers?.contentType
  return (
    <Collapsible
      data={data}
      heading={
        <>
          <Host data={data} to={url()} />
          <div class="oembed-title pn-line">{titleOf(data)}</div>
        </>
      }
    >
      <Player kind="video" path={url()} type={type()} data={data} />
    </Collapsible>
  )
}

/**
 * `widgetFor` never picks this widget by itself; it is drawn when an entry names
 * "oembedYoutubeWidget". The size is fixed here and not taken from the page.
 */
export const PlayerFrameWidget = (data: PreviewData) => (
  <Collapsible data={data} heading={<Host data={data} />}>
    <Frame src={data.meta?.twitterPlayer} width={270} height={200} />
    <p dir="auto">{data.meta?.description}</p>
  </Collapsible>
)

/**
 * Each heading line disappears when its name or address is missing, so the heading may be empty
 * while the toggle stays.
 */
export const FrameWidget = (data: PreviewData) => (
  <Collapsible
    data={data}
    heading={
      <>
        <Line class="oembed-source" name={data.meta?.oembedProviderName} to={data.meta?.oembedProviderUrl} />
        <Line class="oembed-author" name={data.meta?.oembedAuthorName} to={data.meta?.oembedAuthorUrl} />
        <Line class="oembed-title" name={data.meta?.oembedTitle} to={data.meta?.oembedUrl} />
      </>
    }
  >
    <Show when={data.meta?.oembedDescription}>{(text) => <p dir="auto">{text()}</p>}</Show>
    {/* Keyed by the markup: any other change of the message must not restart the player. */}
    <Show when={data.meta?.oembedHtml} keyed>
      {(html) => <Embedded html={html} />}
    </Show>
  </Collapsible>
)

/**
 * For an artist the page's title will do. Otherwise the title is cut from the description: "Song,
 * a song by Band on Spotify" becomes "Song - Band", and a description of another form stays whole.
 * With neither, the heading line is left out.
 */
export const MusicWidget = (data: PreviewData) => {
  const title = () => {
    const { ogAudio = '', ogTitle, ogDescription } = data.meta ?? {}
    if (/spotify:artist:\S/.test(ogAudio)) return ogTitle
    return ogDescription?.replace(/, an? (?:song|album) by (.+?) on Spotify/, ' - $1')
  }
  return (
    <Collapsible
      data={data}
      collapsedByDefault={false}
      heading={
        <>
          <Line class="oembed-source" name="Spotify" to={musicService.home} />
          <Line class="oembed-title" name={title()} to={data.url} />
        </>
      }
    >
      <Frame src={`${musicService.embed}?uri=${data.url}`} title={title()} width={300} height={380} />
    </Collapsible>
  )
}
