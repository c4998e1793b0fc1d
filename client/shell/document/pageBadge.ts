/**
 * Draws a short text on a rounded label in the upper right corner of the favicon, and puts the
 * picture into the page's icon link. The plain icon is loaded once and kept, so a new badge covers
 * the icon and not the badge before.
 */
const size = 64
const height = 40

let plain: Promise<HTMLImageElement> | undefined
/**
 * The text asked for last. A call that has waited for the icon gives up if its own text is no
 * longer this one.
 */
let wanted = ''

const load = async (address: string) => {
  const image = new Image(size, size)
  image.src = address
  await image.decode()
  return image
}

const draw = (icon: HTMLImageElement, text: string, colour: string) => {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = size
  const pen = canvas.getContext('2d')!
  pen.drawImage(icon, 0, 0, size, size)
  pen.font = `bold 34px sans-serif`
  // At least as wide as it is high, and at most the whole icon: a text 10 wide gives 40, one of 35
  // gives 47, and one of 60 gives 64.
  const width = Math.min(size, Math.max(height, pen.measureText(text).width + 12))
  pen.fillStyle = colour
  pen.beginPath()
  pen.roundRect(size - width, 0, width, height, height / 2)
  pen.fill()
  pen.fillStyle = '#fff'
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.fillText(text, size - width / 2, height / 2 + 2, width - 8)
  return canvas.toDataURL()
}

/** Draws a few characters over the favicon. An empty text removes them. */
export const showBadge = async (text: string, colour: string) => {
  const link = document.querySelector<HTMLLinkElement>('link[rel="icon"]')
  if (!link) return
  wanted = text
  // The address must be read before the first badge replaces it.
  plain ??= load(link.href)
  const icon = await plain
  if (wanted === text) link.href = text ? draw(icon, text, colour) : icon.src
}
