/** The maximum number of users or rooms in a list. */
export const maxSuggestions = 5

/** Ranks a name against a typed word: exact match (0), prefix (1), substring (2) or no match (3). */
const rank = (word: string, name: string | undefined) => {
  const place = name?.toLowerCase().indexOf(word) ?? -1
  if (place !== 0) return place > 0 ? 2 : 3
  return name!.length > word.length ? 1 : 0
}

/** Returns the items with a name that matches the word, best first. Ties keep their order. */
export const matching = <T>(word: string, items: T[], names: (item: T) => (string | undefined)[]) =>
  items
    .map((item) => ({ item, rank: Math.min(...names(item).map((name) => rank(word.toLowerCase(), name))) }))
    .filter(({ rank }) => rank < 3)
    .sort((a, b) => a.rank - b.rank)
    .map(({ item }) => item)
