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

const costOf = (html: string) => {
  const tags = html.match(/<[^>]*>/g) ?? []
  return tags.length + (html.length - tags.join('').length) / lettersInTag
}

/** Whether the message may hold this markup too. */
export const isAffordable = (html: string) =>
  spending((budget) => {
    const cost = costOf(html)
    if (cost > budget.left) return false
    budget.left -= cost
    return true
  })

/** The beginning of an escaped text at least, and as much as there is left. Beyond that its lines run together. */
const asTyped = (text: string, budget: Budget) => {
  const length = Math.max(budget.left * lettersInTag, 100)
  const kept = text.length > length ? `${text.slice(0, length).replace(/&#?\w*$/, '')}…` : text
  budget.left -= kept.length / lettersInTag
  return kept.replace(/\n/g, () => (budget.left-- > 0 ? '<br>' : ' '))
}

/** Returns what is made of an escaped text, or the text as it was typed if that fails or is more than there is left. */
export const withinBudget = <T>(text: string, make: () => string | undefined, admit: (html: string) => T | undefined) =>
  spending((budget) => {
    const html = text.length < budget.left * lettersInTag ? make() : undefined
    const cost = html === undefined ? attempt : costOf(html)
    const admitted = html !== undefined && cost <= budget.left ? admit(html) : undefined
    budget.left -= admitted ? cost : Math.min(cost, attempt)
    return admitted ?? admit(asTyped(text, budget))!
  })
