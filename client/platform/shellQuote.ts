/** Makes any text one argument of a shell command, for examples that people copy and run. */
export const shellQuote = (text: string) => `'${text.replaceAll("'", "'\\''")}'`
