/** Replaces each ":name:" for which `draw` returns something. A colon that ends no name may begin one. */
export const replaceNames = (text: string, draw: (name: string) => string | undefined) => {
  const parts = text.split(':')
  let result = parts[0]
  for (let i = 1; i < parts.length; i++) {
    const drawn = i + 1 < parts.length && draw(parts[i])
    result += drawn ? drawn + parts[++i] : `:${parts[i]}`
  }
  return result
}
