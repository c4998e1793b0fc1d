/**
 * Makes any text one argument of a shell command, for examples that people copy and run. Control characters are left
 * out: a terminal takes pasted ones as keys, such as Ctrl-C, and no quote holds against that.
 */
export const shellQuote = (text: string) => `'${text.replace(/[^\P{Cc}\n\t]/gu, '').replaceAll("'", "'\\''")}'`
