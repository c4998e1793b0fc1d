/*
 * Turns the margin given for each side into a class for the next `Box`. The sides come from the
 * keys of `marginFamilies`, so a family added there becomes a prop here too.
 */
import type { ParentProps } from 'solid-js'
import { modifier } from '../box/classes'
import { marginFamilies } from '../styles/scales'
import { addClasses } from './addClasses'

type Side = keyof typeof marginFamilies
type Margin = 'none' | 'auto' | `x${number}` | `neg-x${number}` | number

const sides = Object.keys(marginFamilies) as Side[]

/**
 * Puts a bare number on the named scale: 8 gives `x8`, and -8 gives `neg-x8`. Names, 0 and
 * undefined pass unchanged and without a warning.
 */
const onScale = (margin: Margin | undefined) => {
  if (typeof margin !== 'number' || margin === 0) return margin
  const name = margin < 0 ? `neg-x${-margin}` : `x${margin}`
  console.warn(`Margins: Prefer ='${name}' over ={${margin}}`)
  return name
}

/** Gives margins to the next `Box` on every branch of its content. */
export const Margins = (props: ParentProps<Partial<Record<Side, Margin>>>) =>
  addClasses(props, () => {
    let classes = ''
    for (const side of sides) classes += modifier('pnx-box', marginFamilies[side], onScale(props[side]))
    return classes
  })
