/** Whether a key belongs to an input method. Safari ends a composition with an Enter that only its code gives away. */
export const isComposing = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229
