/**
 * Replaces each ":name:" for which `draw` returns something. The closing colon of a non-match may open the next name.
 */
export const replaceNames = (text: string, draw: (name: string) => string | undefined) => {
  const parts = text.split(':')
  let result = parts[0]
  for (let i = 1; i < parts.length; i++) {
    const drawn = i + 1 < parts.length && draw(parts[i])
    result += drawn ? drawn + parts[++i] : `:${parts[i]}`
  }
  return result
}
