import { createMemo, createRenderEffect, type JSX, splitProps } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { ReactiveVar } from './reactivity'

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}
const characters = Object.fromEntries(Object.entries(entities).map(([character, entity]) => [entity, character]))

/** Makes a text part of some markup. */
export const escapeHTML = (text: string) => text.replace(/[&<>"']/g, (character) => entities[character]!)

/** The text that was escaped. */
export const unescapeHTML = (html: string) => html.replace(/&(?:lt|gt|quot|#39|amp);/g, (entity) => characters[entity]!)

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

/**
 * Markup that was made here, of escaped texts and checked addresses alone: it is drawn as it stands. No field of a
 * record can pass for it. `messages/rendering.ts` makes it, and the linter lets nobody else.
 */
export class OwnMarkup {
  // Private, so that nothing else that has a field "html" is of this type.
  readonly #html: string

  constructor(html: string) {
    this.#html = html
  }

  get html() {
    return this.#html
  }
}

type Html = string | OwnMarkup | undefined

/** Markup without whatever could run. Reactive: it is empty until the purifier is here. */
export const cleaned = (html: Html) => {
  if (html instanceof OwnMarkup) return html.html
  // A plain text needs no purifier, which may still have to be fetched.
  if (!html || !/[<&]/.test(html)) return html ?? ''
  const purify = purifier.get()
  if (!purify) loadPurifier()
  return purify?.(html) ?? ''
}

/** Draws markup, sanitised. This is the one place where a text becomes elements. */
export const Markup = (props: { html: Html; as?: string } & JSX.HTMLAttributes<HTMLElement>) => {
  const [own, attributes] = splitProps(props, ['html', 'as'])
  const html = createMemo(() => cleaned(own.html))
  return <Dynamic component={own.as ?? 'div'} {...attributes} innerHTML={html()} />
}

/**
 * Keeps an element filled with markup, sanitised, as in `<div ref={filledWith(() => body())} />`. In a long list the
 * component above would cost more than the rows.
 */
export const filledWith = (markup: () => Html) => (element: Element) =>
  createRenderEffect((before: string) => {
    const html = cleaned(markup())
    if (html === before) return html
    if (/[<&]/.test(html)) element.innerHTML = html
    else element.textContent = html
    return html
  }, '')
