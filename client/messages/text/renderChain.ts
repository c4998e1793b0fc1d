import { paragraph } from '../../foundation/data/checks'
import type { MessageRecord } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { withoutSurplusAccents } from '../../platform/heavyTexts'
import { escapeHTML } from '../../platform/markup'
import { autorun, Dependency, ReactiveVar } from '../../platform/reactivity'
import { emojiStep } from '../emoji/Emoji'
import { autoLinks } from './autoLinks'
import { forgetCode } from './codeColours'
import { admit } from './gate'
import { hexColors } from './hexColors'
import { highlightWords } from './highlightWords'
import { imageLabels } from './imageLabels'
import { issueLinks } from './issueLinks'
import { mapView } from './mapView'
import { code, markdown } from './markdown/markdown'
import { mentions } from './mentions'
import { type Rendering, revealed, type Step } from './rendering'
import { sourceLinks } from './sourceLinks'
import { formulas } from './tex'
import './text.css'
import './oneLine.css'

/** Returns the step if the settings and preferences enable it. Reruns when they change. */
type Member = () => Step | false | undefined

/**
 * The rendering steps, in order. The text is escaped before the first. A step that produces links, code or the like
 * hides them behind placeholders, so that later steps leave them alone.
 */
const chain = {
  googlevision: imageLabels,
  autotranslate: undefined,
  mapview: mapView,
  code,
  katex: formulas,
  markdown,
  hexcolor: hexColors,
  issuelink: issueLinks,
  'mentions-message': mentions,
  'spotify-render': sourceLinks,
  autolinker: autoLinks,
  'highlight-words': highlightWords,
  emoji: emojiStep,
} satisfies Record<string, Member | undefined>

type Place = keyof typeof chain

const members = new Map(Object.entries(chain) as [Place, Member | undefined][])
const filled = new Dependency()
const steps = new ReactiveVar(new Map<Place, Step>())

/** Lets a feature that loads later set or clear its step in the chain. */
export const fillPlace = (place: Place, member: Member | undefined) => {
  members.set(place, member)
  filled.changed()
}

/**
 * Keeps the chain in sync with the settings and preferences. A change re-renders every text that is read reactively.
 */
export const startMessageTexts = () => {
  accounts.onLogout(forgetCode)
  autorun(() => {
    document.body.classList.toggle('plain-texts', settings.get('Markdown_Parser') === 'disabled')
  })
  autorun(() => {
    filled.depend()
    const wanted = [...members].flatMap(([place, member]) => {
      const step = member?.()
      return step ? [[place, step] as const] : []
    })
    steps.set(new Map(wanted))
  })
}

/** More tags than this would be slow for every reader. */
const maxTags = 4000

const isTooLarge = (html: string) => html.length > maxTags && (html.match(/</g)?.length ?? 0) > maxTags

/** Runs the steps. Returns undefined if one throws or the result is too large. */
const build = (message: Rendering, chosen: Iterable<Step | undefined>) => {
  try {
    for (const step of chosen) step?.(message)
    const html = revealed(message)
    if (!isTooLarge(html)) return html
  } catch (error) {
    console.warn(error)
  }
}

/** Keeps the line breaks up to the limit. From there on the lines run together. */
const withBreaks = (text: string) => {
  let count = 0
  return text.replace(/\n/g, () => (count++ < maxTags ? '<br>' : ' '))
}

/** Makes an escaped text into markup. What can't be built or doesn't pass the gate is shown as typed. */
const run = (message: Rendering, chosen: Iterable<Step | undefined>) => {
  const typed = withoutSurplusAccents(message.html)
  message.html = typed
  const built = build(message, chosen)
  return (built !== undefined && admit(built)) || admit(withBreaks(typed))!
}

/**
 * Renders a message's text and attachments. The steps work on a copy, so the record is unchanged and none of its fields
 * can pass as trusted HTML.
 */
export const renderMessage = (record: Partial<MessageRecord>) => {
  const html = record.msg?.trim() ? escapeHTML(record.msg) : ''
  const message: Rendering = { ...record, html, tokens: [] }
  return { body: run(message, steps.get().values()), attachments: message.attachments }
}

export const renderMessageBody = (record: Partial<MessageRecord>) => renderMessage(record).body

const stepsAt = (places: Place[]) => places.map((place) => steps.get().get(place))

/** Runs selected steps on a text that is not a message. The text must already be escaped. */
export const renderText = (html: string, places: Place[]) => run({ html, tokens: [] }, stepsAt(places))

/** A paragraph as it was typed. Drawn as markup, even an endless word is laid out at once. */
export const asTyped = (text: string) => renderText(escapeHTML(paragraph(text) ?? ''), [])

/** Runs selected steps on markup from outside. The result is a plain text, which is sanitised where it is drawn. */
export const renderMarkup = (html: string, places: Place[], record: Partial<MessageRecord> = {}) =>
  build({ ...record, html, tokens: [] }, stepsAt(places)) ?? html
