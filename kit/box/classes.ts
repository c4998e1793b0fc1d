export const joinClasses = (...classes: (string | false | undefined)[]) => classes.filter(Boolean).join(' ')

/** Returns the modifier's class after a space, or nothing when its value is not set. */
export const modifier = (prefix: string, name: string, value: unknown) => {
  if (!value) return ''
  return value === true ? ` ${prefix}--${name}` : ` ${prefix}--${name}-${value}`
}
