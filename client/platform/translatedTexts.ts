/**
 * A browser that translates the page puts a `<font>` in place of each text. Solid goes on writing into the `data` of what
 * was a text, which would leave the old one on the screen.
 */
export const updateTranslatedTexts = () => {
  Object.defineProperty(HTMLFontElement.prototype, 'data', {
    configurable: true,
    set(this: HTMLElement, text: string) {
      this.textContent = text
    },
  })
}
