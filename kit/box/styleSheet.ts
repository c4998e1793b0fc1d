import text from 'virtual:kit.css?inline'
import { onCleanup } from 'solid-js'

let users = 0
let element: HTMLStyleElement | undefined

const release = () => {
  if (--users === 0) element?.remove()
}

/** Keeps the kit's style sheet in the page for as long as the calling component lives. */
export const useStyleSheet = () => {
  if (users++ === 0) {
    element ??= Object.assign(document.createElement('style'), { textContent: text })
    document.head.append(element)
  }
  onCleanup(release)
}
