/*
 * Draws the media of an attachment: a picture with its labels and caption, a sound, a video, or
 * several of them. The user's settings decide whether a picture loads at once or waits for a
 * click, and whether a player fetches anything before it is started. A picture's space is worked
 * out from its dimensions beforehand and used for both the placeholder and the image.
 */
import { For, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { t } from '../../foundation/language/texts'
import { filledWith } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { asTyped } from '../text/renderChain'
import type { AttachmentData } from './attachmentRecord'
import { fileAddress, OutsideLink, pictureAddress } from './OutsideLink'
import { SentPicture } from './SentPicture'

interface Props {
  data: AttachmentData
}

/** Whether the user wants media to load without a click. */
export const loadsByItself = ({ settings }: Pick<AttachmentData, 'settings'>) =>
  settings.autoImageLoad && !settings.saveMobileBandwidth

export const Media = (props: Props) => (
  <>
    <Show when={props.data.image_url}>
      <Picture data={props.data} />
    </Show>
    <Show when={props.data.audio_url}>
      {(path) => <Player kind="audio" path={path()} type={props.data.audio_type} data={props.data} />}
    </Show>
    <Show when={props.data.video_url}>
      {(path) => <Player kind="video" path={path()} type={props.data.video_type} data={props.data} />}
    </Show>
  </>
)

/** `heightOf` in `MessageFooter.tsx` repeats it, since that runs before this code has loaded. */
const tallest = 360

/** Reserves an image's space before it loads, so that the layout doesn't shift. */
const placeOf = ({ image_dimensions }: AttachmentData) => {
  // An image of 1200 by 720 is shown 360 high, so its width is 1200 * 360 / 720 = 600px. A missing
  // or zero height counts as 200. Without a width there is no ratio to keep, and only the height
  // is reserved.
  const width = image_dimensions?.width
  const height = image_dimensions?.height || 200
  const shownHeight = Math.min(height, tallest)
  return width
    ? { 'inline-size': `${(width * shownHeight) / height}px`, 'aspect-ratio': `${width} / ${height}` }
    : { 'block-size': `${shownHeight}px` }
}

/**
 * Strips what doesn't belong in the data, such as quotes and line breaks, since a quote would end
 * the CSS string early. Without a preview the property stays unset.
 */
const previewOf = ({ image_preview }: AttachmentData) =>
  image_preview && `url("data:image/png;base64,${image_preview.replace(/[^\w+/=]/g, '')}")`

/**
 * Waits behind a button if media don't load by themselves. Both file types are handed to
 * SentPicture, which also holds back drawings.
 */
const Picture = (props: Props) => {
  // Set once the image has loaded, which removes the lazy-img class.
  const isHere = new ReactiveVar(false)
  // Goes to the placeholder button as well as to the image, so a click to load doesn't move the
  // messages around it.
  const place = () => ({ ...placeOf(props.data), '--preview': previewOf(props.data) })
  return (
    <figure class="attachment-image">
      <SentPicture
        address={props.data.image_url}
        type={`${props.data.image_type} ${props.data.msg.file?.type}`}
        waits={!loadsByItself(props.data)}
        style={place()}
      >
        <OutsideLink to={fileAddress(props.data.image_url)}>
          <img
            class="gallery-item"
            classList={{ 'lazy-img': !isHere.get() }}
            style={place()}
            src={pictureAddress(props.data.image_url)}
            alt={props.data.title || props.data.description || t('Image')}
            data-title={props.data.title}
            data-description={props.data.description}
            loading="lazy"
            onLoad={() => isHere.set(true)}
          />
        </OutsideLink>
      </SentPicture>
      <Show when={props.data.labels}>
        <div class="pn-chips">
          <For each={props.data.labels!.filter((label) => typeof label === 'object')}>
            {({ label, bgColor, fontColor }) => (
              <span class="pn-label image-label" style={{ 'background-color': bgColor, color: fontColor }}>
                {label}
              </span>
            )}
          </For>
        </div>
      </Show>
      <Show when={props.data.description}>
        {(description) => (
          <figcaption class="attachment-description" dir="auto" ref={filledWith(() => asTyped(description()))} />
        )}
      </Show>
    </figure>
  )
}

/**
 * Asks for the settings alone, so a caller needs no complete attachment.
 */
interface Player {
  data: Pick<AttachmentData, 'settings'>
  kind: 'audio' | 'video'
  path: string
  type: string | undefined
}

/**
 * canPlayType answers with an empty string for what the browser can't play, which leads to the
 * fallback. A file without a type is given a try. The fallback's text key is put together from
 * kind, so both the audio and the video sentence must exist among the texts.
 */
export const Player = (props: Player) => (
  <Show
    when={!props.type || document.createElement(props.kind).canPlayType(props.type)}
    fallback={t(`Your browser does not support the ${props.kind} element.`)}
  >
    <Dynamic
      component={props.kind}
      class={`attachment-${props.kind}`}
      controls
      preload={loadsByItself(props.data) ? 'metadata' : 'none'}
    >
      <source src={pictureAddress(props.path)} type={props.type} />
    </Dynamic>
  </Show>
)
