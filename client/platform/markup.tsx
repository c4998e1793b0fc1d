import { createMemo, type JSX, splitProps } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { ReactiveVar } from './reactivity'

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
  '`': '&#96;',
}

/** Makes a text part of some markup. */
export const escapeHTML = (text: string) => text.replace(/[&<>"'`]/g, (character) => entities[character]!)

/** An address from outside, if it may stand in a link. */
export const safeAddress = (address: string | undefined) => {
  // Browsers overlook blanks and control characters: "java\nscript:" is a scheme to them.
  const scheme = /^([^/?#]*?):/.exec((address ?? '').replace(/[\s\p{Cc}]/gu, ''))?.[1]
  return scheme === undefined || /^(https?|mailto|tel)$/i.test(scheme) ? address : undefined
}

const purifier = new ReactiveVar<((html: string) => string) | undefined>(undefined)

/** Fetches what cleans markup; the first page does without. Pages full of markup wait for it before they draw. */
export const loadPurifier = async () => {
  const { purify } = await import('./purifier')
  purifier.set(purify)
  return purify
}

/** Takes out of some markup whatever could run. */
export const sanitise = async (html: string) => (await loadPurifier())(html)

/** Draws markup, sanitised. This is the one place where a text becomes elements. */
export const Markup = (props: { html: string | undefined; as?: string } & JSX.HTMLAttributes<HTMLElement>) => {
  const [own, attributes] = splitProps(props, ['html', 'as'])
  const clean = createMemo(() => {
    const html = own.html ?? ''
    // A plain text needs no purifier, which may still have to be fetched.
    if (!/[<&]/.test(html)) return html
    const purify = purifier.get()
    if (!purify) loadPurifier()
    return purify?.(html) ?? ''
  })
  return <Dynamic component={own.as ?? 'div'} {...attributes} innerHTML={clean()} />
}
