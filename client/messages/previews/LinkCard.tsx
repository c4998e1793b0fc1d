/*
 * Draws a link as a card of picture, host, title and description, where the page's metadata
 * decides which parts appear. `titleOf`, `descriptionOf` and `imageOf` choose the values; the
 * picture then goes through `safePicture` and the link through `safeAddress`.
 */
import { Show } from 'solid-js'
import { safeAddress } from '../../platform/markup'
import { safePicture } from '../../platform/safePicture'
import { SentPicture } from '../attachments/SentPicture'
import { targetOf } from '../text/anchor'
import { descriptionOf, imageOf, type PreviewData, titleOf } from './urlEntry'

/** A page's title, description and image, from its metadata. */
export const LinkCard = (data: PreviewData) => {
  const isLarge = () => Boolean(data.meta?.ogImageUserGenerated)
  // A function, so that the attributes follow a change of `data`. The picture and the title spread
  // the same ones.
  const link = () => ({
    href: safeAddress(data.url),
    target: targetOf(data.url),
    rel: 'noopener noreferrer',
  })
  // Without a title or a description nothing is drawn, even if there is an image. The picture is
  // no tab stop, since the title links to the same address.
  return (
    <Show when={titleOf(data) || descriptionOf(data)}>
      <blockquote class="message-oembed oembed-card" classList={{ 'oembed-card--large': isLarge() }}>
        <Show when={safePicture((isLarge() && data.meta?.ogImage) || imageOf(data))}>
          {(image) => (
            <SentPicture address={image()}>
              <a {...link()} class="oembed-card__image" tabIndex={-1}>
                <img src={image()} alt={titleOf(data) || data.url} loading="lazy" referrerPolicy="no-referrer" />
              </a>
            </SentPicture>
          )}
        </Show>
        <div class="oembed-card__text">
          <div class="oembed-source pn-line">{data.parsedUrl?.host}</div>
          <Show when={titleOf(data)}>
            <a {...link()} class="oembed-title pn-line">
              {titleOf(data)}
            </a>
          </Show>
          <div class="pn-line">{descriptionOf(data)}</div>
        </div>
      </blockquote>
    </Show>
  )
}
