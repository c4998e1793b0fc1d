import { callHandler } from './props'

const consumed = new Set([
  'className',
  'componentClassName',
  'invisible',
  'is',
  'ref',
  'richText',
  'style',
  'textColor',
  'textStyle',
])

/** Whether `Box` keeps the property from its element. */
export const isConsumed = (key: string) => consumed.has(key) || key.startsWith('mod-')

/** Solid sets these as properties, which shows on form controls only. */
const written: Record<string, string> = { disabled: 'bool:disabled', readOnly: 'bool:readonly' }
const holdsValue = /^(input|select|textarea)$/

/** Returns the properties that reach the element, under the names that Solid's `assign` needs. */
export const attributesOf = (props: Record<string, unknown>, tag: string) => {
  const attributes: Record<string, unknown> = {}
  for (const key of Object.keys(props)) {
    if (key === 'children' || isConsumed(key)) continue
    const value = props[key]
    if (/^on[A-Z]/.test(key)) {
      // Native whatever the page delegates: a handler that stops an event must do so before others hear it.
      const listener = Array.isArray(value) ? (event: Event) => callHandler(value, event) : value
      attributes[`on:${key.slice(2).toLowerCase()}`] = listener
    } else if (key === 'value' && !holdsValue.test(tag)) attributes['attr:value'] = value
    else attributes[written[key] ?? key] = value
  }
  return attributes
}
