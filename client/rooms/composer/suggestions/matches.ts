/** The most people or rooms that one list offers. */
export const most = 5

/** How well a name fits a typed word: whole, by its beginning, or somewhere within. */
const rank = (word: string, names: (string | undefined)[]) => {
  const places = names.map((name) => {
    const lower = name?.toLowerCase() ?? ''
    return lower === word ? 0 : lower.startsWith(word) ? 1 : lower.includes(word) ? 2 : 3
  })
  return Math.min(...places)
}

/** Those that fit a typed word by one of their names, the best first and otherwise in their order. */
export const matching = <T>(word: string, items: T[], names: (item: T) => (string | undefined)[]) =>
  items
    .map((item) => ({ item, rank: rank(word.toLowerCase(), names(item)) }))
    .filter(({ rank }) => rank < 3)
    .sort((a, b) => a.rank - b.rank)
    .map(({ item }) => item)
