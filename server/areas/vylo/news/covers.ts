/**
 * Draws a cover as SVG text from a number alone. The seed picks the hue, one of three motifs and,
 * through a sine, all the offsets, so no randomness is involved and a number keeps its picture.
 * Motifs receive colour and vary as functions and know nothing of the seed.
 */
type Colour = (lightness: number) => string
type Motif = (colour: Colour, vary: (index: number, range: number) => number) => string

const times = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, i) => draw(i)).join('')

const hills: Motif = (colour, vary) =>
  times(3, (i) => {
    const y = 170 + i * 55
    return `<path d="M0 ${y}Q160 ${y - 30 - vary(i, 90)} 320 ${y}T640 ${y - vary(i + 3, 60)}V360H0z" fill="${colour(66 - i * 14)}"/>`
  })

const chart: Motif = (colour, vary) =>
  times(8, (i) => {
    // Bars run past the lower edge, where the viewBox cuts off their rounded ends.
    const y = 250 - i * 20 - vary(i, 50)
    return `<rect x="${40 + i * 72}" y="${y}" width="54" height="360" rx="10" fill="${colour(70 - i * 4)}"/>`
  })

const street: Motif = (colour, vary) =>
  times(6, (i) => {
    const [x, y] = [i * 108, 130 + vary(i, 90)]
    // Two columns by three rows: pane 5 sits in column 1, row 2.
    const panes = times(6, (n) => `M${x + 22 + (n % 2) * 38} ${y + 16 + (n >> 1) * 48}h22v30h-22z`)
    return `<path d="M${x} 360V${y}l52-40 52 40V360z" fill="${colour(42 + vary(i + 9, 24))}"/><path d="${panes}" fill="${colour(93)}"/>`
  })

/** A picture for an article, always the same for one number. */
export const cover = (seed: number) => {
  // Seed 832 gives hue 304 and, as 832 % 3 is 1, the chart.
  const hue = (seed * 67) % 360
  const colour: Colour = (lightness) => `hsl(${hue} 48% ${lightness}%)`
  const vary = (index: number, range: number) => Math.round(Math.abs(Math.sin(seed * 13 + index * 7)) * range)
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 360" width="640" height="360">
<rect width="640" height="360" fill="${colour(89)}"/>
<circle cx="${100 + vary(20, 440)}" cy="96" r="46" fill="hsl(42 95% 72%)"/>
${[hills, chart, street][seed % 3](colour, vary)}
</svg>`
}
