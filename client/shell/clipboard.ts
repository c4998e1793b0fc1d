/** Puts a text where the person can paste it from. */
export const copyText = async (text: string) => {
  if (navigator.clipboard) return navigator.clipboard.writeText(text)
  // Over a connection without encryption browsers know only the old way.
  const write = (event: ClipboardEvent) => {
    event.preventDefault()
    event.clipboardData?.setData('text/plain', text)
  }
  document.addEventListener('copy', write)
  const copied = document.execCommand('copy')
  document.removeEventListener('copy', write)
  if (!copied) throw new Error('The browser did not copy')
}
