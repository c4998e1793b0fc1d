const rowAround = (target: EventTarget | null) =>
  target instanceof Element ? target.closest<HTMLElement>('li.message') : null

/** The arrow keys move the focus to a neighbouring message. */
const step = (event: KeyboardEvent) => {
  const by = { ArrowUp: 'previousElementSibling', ArrowDown: 'nextElementSibling' } as const
  const next = rowAround(event.target)?.[by[event.key as keyof typeof by]]
  const isBusy = event.defaultPrevented || (event.target as Element).matches('input, textarea, select, audio, video')
  if (isBusy || !next?.matches('li.message')) return
  event.preventDefault()
  ;(next as HTMLElement).focus()
}

const controls = 'a, button, input, select, textarea, audio, video, iframe'
/** Links without an address, which the browser leaves out. */
const mentions = '.mention-link'
/** As good as -1, which some controls have of their own. */
const passedOver = '-2'

/** Lists begin or end with their newest message. */
const newest = (rows: HTMLElement[]) =>
  [rows[0], rows.at(-1)!].sort((a, b) => Number(b.dataset.timestamp) - Number(a.dataset.timestamp))[0]

/**
 * Tab stops only in the current message of a list: the one with the focus, or else the newest. This is done when the
 * key is pressed, since lists are drawn and changed far more often.
 */
const limitStops = ({ key, target }: KeyboardEvent) => {
  if (key !== 'Tab') return
  const focused = rowAround(target)
  const lists = new Set(Array.from(document.querySelectorAll('li.message'), (row) => row.parentElement!))
  for (const list of lists) {
    const rows = [...list.querySelectorAll<HTMLElement>(':scope > li.message')]
    const current = focused?.parentElement === list ? focused : newest(rows)
    for (const row of rows) row.tabIndex = row === current ? 0 : -1
    for (const control of current.querySelectorAll(`[tabindex="${passedOver}"]`)) control.removeAttribute('tabindex')
    for (const mention of current.querySelectorAll(mentions)) Object.assign(mention, { tabIndex: 0, role: 'link' })
    const others = list.querySelectorAll(
      `:scope > li.message[tabindex="-1"] :is(${mentions}, :is(${controls}):not([tabindex]))`,
    )
    for (const control of others) control.setAttribute('tabindex', passedOver)
  }
}

const followMention = ({ key, target }: KeyboardEvent) => {
  if (key === 'Enter' && target instanceof HTMLElement && target.matches(mentions)) target.click()
}

/** Lets people go through a list of messages by keyboard. */
export const startRowKeys = () => {
  document.addEventListener('keydown', step)
  document.addEventListener('keydown', followMention)
  document.addEventListener('keydown', limitStops)
}
