/** Returns a block's class, plus its modifier class if there is one. */
export const blockClass = (block: string, modifier?: string) => (modifier ? `${block} ${block}--${modifier}` : block)
