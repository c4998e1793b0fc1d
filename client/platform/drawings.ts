/**
 * Whether a picture calls itself a drawing (SVG), in its address or by its media type. A few lines of one can hold up the
 * whole page for hours, so none that somebody has sent is shown unasked.
 */
export const isDrawing = (address = '', type = '') => {
  // Browsers ignore whitespace in an address, and servers take ".sv%67" for ".svg".
  const plain = address
    .replace(/\s/g, '')
    .replace(/%([2-7][\da-f])/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
  // Many sites keep the pictures that they make of a drawing below its name: "flag.svg/200px-flag.svg.png".
  return /\.svgz?(?![a-z\d]|[^?#& ]{0,300}\.(png|jpe?g|gif|webp)[?# ])|image\/svg/i.test(`${plain} ${type}`)
}
