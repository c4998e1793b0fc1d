/** `one` serves a count of 1, `other` every other count, in every language. */
export type Plural = { one: string; other: string }

/** A language's texts by their `textKey`. */
export type Table = Record<string, string | Plural>

/** What a file in `tables/` holds: one table under its locale name (`en` in the default file). */
export type TableFile = Record<string, Table>
