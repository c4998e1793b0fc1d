/** The English texts that are loaded so far. */
export const english: Record<string, string> = {}

/** The build makes each module call this with the texts that it names (`tools/texts`). */
export const addTexts = (texts: Record<string, string>) => Object.assign(english, texts)
