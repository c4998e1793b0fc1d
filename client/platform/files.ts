/** Returns a file's content as a "data:" address. */
export const readAsDataURL = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })

/** Has the browser save what is at an address. */
export const download = (href: string, fileName: string) =>
  Object.assign(document.createElement('a'), { href, download: fileName }).click()
