/**
 * Whether a key or a change of text belongs to an input method that is still composing. Safari ends a composition with
 * an Enter that only its code gives away.
 */
export const isComposing = (event: Event) =>
  (event as InputEvent).isComposing === true || (event as KeyboardEvent).keyCode === 229
