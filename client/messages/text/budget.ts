import { createContext, getOwner, onCleanup, useContext } from 'solid-js'
import { provide } from '../../platform/templates'

/** What the texts of one message may become together, in tags. More would be slow for every reader. */
const most = 4000
/** A tag takes the browser as long as so many letters. */
const lettersInTag = 20
/** Building takes time even if the result is refused. */
const attempt = most / 10

interface Budget {
  left: number
}

const Shared = createContext<Budget>()

/** All texts that the current component draws from now on share one budget. Any other text has one of its own. */
export const shareBudget = () => provide(Shared, { left: most })

/** What `work` takes from the budget comes back once the calling computation runs again or ends. */
const spending = <T>(work: (budget: Budget) => T): T => {
  const budget = useContext(Shared) ?? { left: most }
  const before = budget.left
  const result = work(budget)
  const spent = before - budget.left
  if (getOwner()) onCleanup(() => (budget.left += spent))
  return result
}

/** What is written from right to left. */
const leftwards =
  /[\u0590-\u065f\u066a-\u06ef\u06fa-\u08ff\ufb1d-\ufdff\ufe70-\ufefe\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]+/u

/** They turn a text round without being seen. */
const turningMarks = /[\u200e\u200f\u202a-\u202e\u2066-\u2069]/

/**
 * Whatever `leftwards` or `turningMarks` find holds one of these, which are several times as quick to look for. Letters
 * beyond \uffff are known by their first halves.
 */
const mayTurn =
  /[\u0590-\u08ff\u200e\u200f\u202a-\u202e\u2066-\u2069\ufb1d-\ufdff\ufe70-\ufefe\ud802\ud803\ud83a\ud83b]/

/** The words and signs for which a line changes its direction. Each takes the browser as long as a tag. */
const turnsIn = (text: string) => {
  if (!mayTurn.test(text)) return 0
  const parts = text.split(leftwards)
  const turns = parts.length > 1 ? parts.filter((part) => /[^\s\p{P}]/u.test(part.replace(/&#?\w+;/g, ''))).length : 0
  return turns + text.split(turningMarks).length - 1
}

const costOf = (html: string) => {
  const texts = html.split(/<[^>]*>/)
  const text = texts.join('')
  return texts.length - 1 + text.length / lettersInTag + turnsIn(text)
}

/** Whether the message may hold this markup too. */
export const isAffordable = (html: string) =>
  spending((budget) => {
    const cost = costOf(html)
    if (cost > budget.left) return false
    budget.left -= cost
    return true
  })

/** As much of an escaped text as there is left. Beyond that its lines run together. */
const asTyped = (text: string, budget: Budget) => {
  const part = budget.left / costOf(text)
  const kept = part < 1 ? `${text.slice(0, text.length * part).replace(/&#?\w*$/, '')}…` : text
  budget.left -= costOf(kept)
  return kept.replace(/\n/g, () => (budget.left-- > 0 ? '<br>' : ' '))
}

/** Returns what is made of an escaped text, or the text as it was typed if that fails or is more than there is left. */
export const withinBudget = <T>(text: string, make: () => string | undefined, admit: (html: string) => T | undefined) =>
  spending((budget) => {
    if (budget.left <= 0) return admit(text && '…')!
    // What is refused must still fit as it was typed. No text costs more than 2 a letter: most needn't be measured.
    if (2 * text.length + attempt <= budget.left || costOf(text) + attempt <= budget.left) {
      const html = make()
      const cost = html === undefined ? attempt : costOf(html)
      const admitted = html !== undefined && cost <= budget.left ? admit(html) : undefined
      budget.left -= admitted ? cost : Math.min(cost, attempt)
      if (admitted) return admitted
    }
    return admit(asTyped(text, budget))!
  })
