import { type JSX, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { breakUpWords, withoutSurplusAccents } from '../../platform/heavyTexts'
import { safeAddress } from '../../platform/markup'
import { safePicture } from '../../platform/safePicture'
import { OutsideLink } from '../attachments/OutsideLink'
import { SentPicture } from '../attachments/SentPicture'
import { isAffordable } from '../text/budget'
import { guardFocus } from './guardFocus'

const secureAddress = (address: string | undefined) => {
  try {
    const url = new URL(address?.replace(/^\/\//, 'https://') ?? '')
    return url.protocol === 'https:' ? url : undefined
  } catch {
    return undefined
  }
}

/** Players need their own storage. A page of our own origin could use that right to leave the sandbox. */
const sandboxFor = ({ origin }: URL) =>
  `allow-scripts allow-popups allow-presentation${origin === location.origin ? '' : ' allow-same-origin'}`

/** Another site's player. Anything but an https address draws nothing. */
export const Frame = (props: { src: string | undefined; title?: string; width: number; height: number }) => (
  <Show when={secureAddress(props.src)}>
    {(url) => (
      <iframe
        ref={guardFocus}
        sandbox={sandboxFor(url())}
        src={url().href}
        title={props.title || url().host}
        width={props.width}
        height={props.height}
        loading="lazy"
        allow="fullscreen; encrypted-media"
      />
    )}
  </Show>
)

const kept = new Set(['p', 'div', 'blockquote', 'br', 'ul', 'ol', 'li', 'b', 'strong', 'i', 'em', 'code', 'pre'])
const dropped = new Set(['script', 'style', 'noscript', 'object', 'svg', 'math', 'form'])

const maxMarkupLength = 20_000

/** Parses a size in pixels. "100%" and the like get the maximum. */
const bounded = (size: string | undefined, max: number) => Math.min(Math.abs(Number(size)) || max, max)

const rebuild = (node: Node): JSX.Element => {
  if (node instanceof Text) return withoutSurplusAccents(node.data)
  if (!(node instanceof Element) || dropped.has(node.localName)) return undefined
  const tag = node.localName
  const read = (name: string) => node.getAttribute(name) ?? undefined
  if (tag === 'iframe') {
    const size = { width: bounded(read('width'), 480), height: bounded(read('height'), 400) }
    return <Frame src={read('src')} title={read('title')} {...size} />
  }
  if (tag === 'img') {
    const address = safePicture(read('src'))
    return (
      <SentPicture address={address}>
        <img src={address} alt={read('alt') ?? ''} loading="lazy" />
      </SentPicture>
    )
  }
  const children = Array.from(node.childNodes, rebuild)
  if (tag === 'a') return <OutsideLink to={safeAddress(read('href'))}>{children}</OutsideLink>
  return kept.has(tag) ? <Dynamic component={tag}>{children}</Dynamic> : children
}

/** Parsing may multiply elements, so both the markup and what it becomes must fit into the message. */
const parse = (html: string) => {
  if (!isAffordable(html)) return undefined
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  return isAffordable(body.innerHTML) ? body : undefined
}

/**
 * A provider's oEmbed markup, built anew from the few elements that a preview needs. The general sanitiser would drop its
 * frames, and keep its styles, classes and forms.
 */
export const Embedded = (props: { html: string }) => {
  const body = parse(props.html.slice(0, maxMarkupLength))
  const drawn = (<div class="oembed-embedded">{body && rebuild(body)}</div>) as HTMLElement
  breakUpWords(drawn)
  // A provider sends one player. Each loads a whole page, and hundreds would block this one.
  for (const surplus of [...drawn.querySelectorAll('iframe')].slice(1)) surplus.remove()
  return drawn
}
