/** Returns the text with its first letter in upper case, and the rest unchanged. */
export const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
