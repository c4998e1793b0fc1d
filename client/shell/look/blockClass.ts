/** The classes of a block, and of what sets it apart from others of its kind. */
export const blockClass = (block: string, modifier?: string) => (modifier ? `${block} ${block}--${modifier}` : block)
