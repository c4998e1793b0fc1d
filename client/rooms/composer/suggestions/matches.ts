/** The most people or rooms that one list offers. */
export const most = 5

/** How well a name fits a typed word: whole (0), by its beginning, somewhere within, or not at all (3). */
const rank = (word: string, name: string | undefined) => {
  const place = name?.toLowerCase().indexOf(word) ?? -1
  if (place !== 0) return place > 0 ? 2 : 3
  return name!.length > word.length ? 1 : 0
}

/** Those that fit a typed word by one of their names, the best first and otherwise in their order. */
export const matching = <T>(word: string, items: T[], names: (item: T) => (string | undefined)[]) =>
  items
    .map((item) => ({ item, rank: Math.min(...names(item).map((name) => rank(word.toLowerCase(), name))) }))
    .filter(({ rank }) => rank < 3)
    .sort((a, b) => a.rank - b.rank)
    .map(({ item }) => item)
