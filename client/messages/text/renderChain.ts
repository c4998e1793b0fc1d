import { paragraph } from '../../foundation/data/checks'
import type { MessageRecord } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { withoutSurplusAccents } from '../../platform/heavyTexts'
import { escapeHTML } from '../../platform/markup'
import { autorun, Dependency, ReactiveVar } from '../../platform/reactivity'
import { emojiStep } from '../emoji/Emoji'
import { autoLinks } from './autoLinks'
import { withinBudget } from './budget'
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

/** Runs the steps. Returns undefined if one throws. */
const build = (message: Rendering, chosen: Iterable<Step | undefined>) => {
  try {
    for (const step of chosen) step?.(message)
    return revealed(message)
  } catch (error) {
    console.warn(error)
  }
}

/**
 * Makes an escaped text into markup. What can't be built, doesn't pass the gate or is too much for its message is shown
 * as typed.
 */
const run = (message: Rendering, chosen: Iterable<Step | undefined>) => {
  const typed = withoutSurplusAccents(message.html)
  message.html = typed
  return withinBudget(typed, () => build(message, chosen), admit)
}

/**
 * Renders a message's text. The steps work on a copy, so the record is unchanged and none of its fields can pass as
 * trusted HTML.
 */
export const renderMessageBody = (record: Partial<MessageRecord>) => {
  const html = record.msg?.trim() ? escapeHTML(record.msg) : ''
  return run({ ...record, html, tokens: [] }, steps.get().values())
}

const stepsAt = (places: Place[]) => places.map((place) => steps.get().get(place))

/** What the attachments of a message show: with translations, and with what image recognition has found. */
export const renderAttachments = (record: Partial<MessageRecord>) => {
  const message: Rendering = { ...record, html: '', tokens: [] }
  build(message, stepsAt(['googlevision', 'autotranslate']))
  return message.attachments
}

/** Runs selected steps on a text that is not a message. The text must already be escaped. */
export const renderText = (html: string, places: Place[]) => run({ html, tokens: [] }, stepsAt(places))

/** A paragraph as it was typed. Drawn as markup, even an endless word is laid out at once. */
export const asTyped = (text: string) => renderText(escapeHTML(paragraph(text) ?? ''), [])

/** Runs selected steps on markup from outside. The result is a plain text, which is sanitised where it is drawn. */
export const renderMarkup = (html: string, places: Place[], record: Partial<MessageRecord> = {}) =>
  build({ ...record, html, tokens: [] }, stepsAt(places)) ?? html
