/** Returns a file's content as a data URL. */
export const readAsDataURL = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })

/** Makes the browser download a URL. It may open what lies on another host, but beside this page. */
export const download = (href: string, fileName: string) =>
  Object.assign(document.createElement('a'), { href, download: fileName, target: '_blank', rel: 'noopener' }).click()
