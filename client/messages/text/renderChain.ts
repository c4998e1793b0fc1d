import type { MessageRecord } from '../../foundation/data/records'
import { accounts } from '../../platform/accounts'
import { escapeHTML } from '../../platform/markup'
import { autorun, Dependency, ReactiveVar } from '../../platform/reactivity'
import { emojiStep } from '../emoji/Emoji'
import { autoLinks } from './autoLinks'
import { forgetCode } from './codeColours'
import { hexColors } from './hexColors'
import { highlightWords } from './highlightWords'
import { imageLabels } from './imageLabels'
import { issueLinks } from './issueLinks'
import { mapView } from './mapView'
import { code, markdown } from './markdown/markdown'
import { mentions } from './mentions'
import { finish, type Rendering, type Step } from './rendering'
import { sourceLinks } from './sourceLinks'
import { formulas } from './tex'
import './text.css'

/** Gives the step that the settings and preferences ask for, if any. It runs again when these change. */
export type Member = () => Step | false | undefined

/**
 * How a typed text becomes what people read, from top to bottom. The text is escaped before the first step. A step that
 * makes links, code or the like hides them, so that the later ones leave them alone.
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

/** A feature that loads later fills its place in the chain, or empties it. */
export const fillPlace = (place: Place, member: Member | undefined) => {
  members.set(place, member)
  filled.changed()
}

/** Keeps the chain as the settings and preferences want it. A change draws every text anew that is read reactively. */
export const startMessageTexts = () => {
  accounts.onLogout(forgetCode)
  autorun(() => {
    filled.depend()
    const wanted = [...members].flatMap(([place, member]) => {
      const step = member?.()
      return step ? [[place, step] as const] : []
    })
    steps.set(new Map(wanted))
  })
}

/** A text that becomes more tags than this would hold up every reader. Line breaks cost little, and don't count. */
const mostTags = 4000

const isTooLarge = (html: string) => html.length > mostTags && (html.match(/<(?!br>)/g)?.length ?? 0) > mostTags

/** A letter counts as one character however many accents it has, and thousands take the browser seconds to lay out. */
const surplusAccents = /([\p{M}\u200c\u200d]{16})[\p{M}\u200c\u200d]+/gu

/** Runs the steps. What they fail on, or blow up, is shown as it was typed. */
const run = (message: Rendering, chosen: Iterable<Step | undefined>) => {
  const html = message.html.replace(surplusAccents, '$1')
  message.html = html
  try {
    for (const step of chosen) step?.(message)
    const markup = finish(message)
    if (!isTooLarge(markup.html)) return markup
  } catch (error) {
    console.warn(error)
  }
  return finish({ html: html.replaceAll('\n', '<br>'), tokens: [] })
}

/**
 * A message's text and attachments as they are drawn. The steps work on a copy, so the record stays as it is, and nothing
 * that it brings along can pass for finished markup.
 */
export const renderMessage = (record: Partial<MessageRecord>) => {
  const html = record.msg?.trim() ? escapeHTML(record.msg) : ''
  const message: Rendering = { ...record, html, tokens: [] }
  return { body: run(message, steps.get().values()), attachments: message.attachments }
}

export const renderMessageBody = (record: Partial<MessageRecord>) => renderMessage(record).body

/** Takes only some of the steps, for texts that aren't messages. The text is escaped already. */
export const renderText = (html: string, places: Place[], record: Partial<MessageRecord> = {}) => {
  const chosen = places.map((place) => steps.get().get(place))
  return run({ ...record, html, tokens: [] }, chosen)
}
