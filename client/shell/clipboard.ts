import { phoneShell } from '../platform/host'

declare module '../platform/host' {
  interface PhoneShell {
    clipboard?: { copy(text: string): void }
  }
}

/** Copies text to the clipboard. */
export const copyText = async (text: string) => {
  if (phoneShell?.clipboard) return phoneShell.clipboard.copy(text)
  try {
    return await navigator.clipboard.writeText(text)
  } catch {
    // Over plain HTTP, in another site's frame and in some web views, only the old way works.
  }
  const write = (event: ClipboardEvent) => {
    event.preventDefault()
    event.clipboardData?.setData('text/plain', text)
  }
  document.addEventListener('copy', write)
  const copied = document.execCommand('copy')
  document.removeEventListener('copy', write)
  if (!copied) throw new Error('The browser did not copy')
}
