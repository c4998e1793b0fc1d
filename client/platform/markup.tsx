import { createRenderEffect, type JSX, splitProps } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { breakUpWords } from './heavyTexts'
import { ReactiveVar } from './reactivity'

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}
const characters = Object.fromEntries(Object.entries(entities).map(([character, entity]) => [entity, character]))

/** Escapes text for use in an element or a quoted attribute. */
export const escapeHTML = (text: string) => text.replace(/[&<>"']/g, (character) => entities[character]!)

/** The inverse of `escapeHTML`. */
export const unescapeHTML = (html: string) => html.replace(/&(?:lt|gt|quot|#39|amp);/g, (entity) => characters[entity]!)

/** Returns an untrusted URL only if it is safe to use in a link. */
export const safeAddress = (address: string | undefined) => {
  // Browsers ignore whitespace and control characters, so "java\nscript:" is a scheme to them.
  const scheme = /^([^/?#]*?):/.exec((address ?? '').replace(/[\s\p{Cc}]/gu, ''))?.[1]
  return scheme === undefined || /^(https?|mailto|tel)$/i.test(scheme) ? address : undefined
}

const inertPage = document.implementation.createHTMLDocument()

/** Parses markup where nothing in it loads or runs. */
export const parsed = (html: string) => {
  const place = inertPage.createElement('div')
  place.innerHTML = html
  return place
}

const purifier = new ReactiveVar<((html: string) => string) | undefined>(undefined)

/** Loads the sanitiser, which the first page doesn't need. Pages with much markup await it before they draw. */
export const loadPurifier = async () => {
  const { purify } = await import('./purifier')
  purifier.set(purify)
  return purify
}

/**
 * Trusted markup, built only from escaped text and checked URLs, and drawn without sanitising. Being a class, it can't
 * be forged by a record's field. The linter allows only `messages/text/gate.ts` to create it.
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

/** Returns sanitised markup. Reactive: it is empty until the purifier has loaded. */
export const cleaned = (html: Html) => {
  if (html instanceof OwnMarkup) return html.html
  // A plain text needs no purifier, which may still have to be fetched.
  if (!html || !/[<&]/.test(html)) return html ?? ''
  const purify = purifier.get()
  if (!purify) loadPurifier()
  return purify?.(html) ?? ''
}

/**
 * Keeps an element filled with markup, sanitised, as in `<div ref={filledWith(() => body())} />`. This is the one place
 * where a text becomes elements.
 */
export const filledWith = (markup: () => Html) => (element: HTMLElement) =>
  createRenderEffect((before: string) => {
    const html = cleaned(markup())
    if (html === before) return html
    // Under "auto", the browser would read the whole text anew for each element that it adds.
    const { dir } = element
    if (dir) element.dir = ''
    if (/[<&]/.test(html)) element.innerHTML = html
    else element.textContent = html
    if (html.length > 1000) breakUpWords(element)
    if (dir) element.dir = dir
    return html
  }, '')

/** An element with markup. In a long list it would cost more than the rows. */
export const Markup = (props: { html: Html; as?: string } & JSX.HTMLAttributes<HTMLElement>) => {
  const [own, attributes] = splitProps(props, ['html', 'as'])
  return <Dynamic component={own.as ?? 'div'} {...attributes} ref={filledWith(() => own.html)} />
}
