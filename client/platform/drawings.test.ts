/*
 * Checks that an address or a media type alone marks a drawing, even with whitespace or escapes in
 * between.
 */
import { expect, test } from 'vitest'
import { isDrawing } from './drawings'

test.each([
  ['a.svg'],
  ['https://a.example/A.SVGZ?b=c#d'],
  ['/file-upload/id/a.svg&download'],
  ['a.s\nv%67'],
  ['a.png/b.svg?c=d.png'],
  ['DATA:image/svg+xml;base64,PHN2Zy8+'],
  ['a.png', 'image/svg+xml; charset=utf-8'],
])('%j %s is a drawing', (address, type?: string) => expect(isDrawing(address, type)).toBe(true))

// The PNG is a picture made of a drawing, and in `.svgs` another letter follows, so neither
// counts.
test.each([
  ['/avatar/svg'],
  ['https://a.example/b.svg/200px-b.svg.PNG?c=d'],
  ['https://a.svgs.example/%zz/a.png', 'image/png'],
  ['data:image/png;base64,iVBORw0KGgo='],
  [undefined],
])('%j is none', (address, type?: string) => expect(isDrawing(address, type)).toBe(false))
