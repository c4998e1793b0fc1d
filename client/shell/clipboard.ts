/** Puts a text where the person can paste it from. */
export const copyText = async (text: string) => {
  if (navigator.clipboard) return navigator.clipboard.writeText(text)
  // Over a connection without encryption browsers know only the old way.
  const write = (event: ClipboardEvent) => {
    event.preventDefault()
    event.clipboardData?.setData('text/plain', text)
  }
  document.addEventListener('copy', write, { once: true })
  document.execCommand('copy')
}
