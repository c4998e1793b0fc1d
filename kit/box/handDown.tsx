import { type Accessor, children, createContext, type JSX, useContext } from 'solid-js'
import type { Style } from './style'

/** What layout wrappers, which have no element of their own, hand to the next `Box` below them. */
export interface HandedDown {
  className?: string
  style?: Style
  ref?: (element: HTMLElement) => void
}

const empty: HandedDown = {}
export const nothing: Accessor<HandedDown> = () => empty

const Context = createContext(nothing)

/** Returns what is handed down to the caller's place. */
export const useProps = () => useContext(Context)

/** Draws the content with a record made from the one above. The record is live: the content is never built anew. */
export const handDown = (transform: (above: HandedDown) => HandedDown, content: () => JSX.Element) => {
  const above = useProps()
  return <Context.Provider value={() => transform(above())}>{content()}</Context.Provider>
}

/** Draws the content with nothing handed down. */
export const shielded = (content: () => JSX.Element) => <Context.Provider value={nothing}>{content()}</Context.Provider>

/** Builds a property that is both tested and shown once, out of reach of the wrappers around its component. */
export const useContent = (content: () => JSX.Element) => children(() => shielded(content))
