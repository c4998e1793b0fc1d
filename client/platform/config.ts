const query = new URLSearchParams(location.search)

/** A switch that a person set for this browser: in the address with which the page was opened, or in its storage. */
export const getConfig = (name: string): string | null =>
  query.get(name) || localStorage.getItem(`pn-config-${name}`) || null

/** A switch that holds a whole number; anything else, and 0, gives `fallback`. */
export const getNumberConfig = (name: string, fallback: number) =>
  Math.max(0, Number.parseInt(getConfig(name) ?? '', 10)) || fallback
