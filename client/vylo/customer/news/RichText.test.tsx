/*
 * Draws small bodies with `RichText` and compares the resulting markup. Each row of the table
 * gives a name, the blocks and the markup expected, and all rows share one `entityMap`.
 */
import { expect, test } from 'vitest'
import { draw } from '../../../../testing/draw'
import { RichText } from './RichText'
import type { Block } from './records'

/**
 * The ranges below refer to these by key. Only 0 may become a link: 1 hides its script scheme
 * behind a line feed, which browsers drop when they read an address, and 2 must give no picture.
 */
const entityMap = {
  0: { type: 'LINK', data: { url: 'https://a.example/' } },
  1: { type: 'LINK', data: { url: 'java\nscript:alert(1)' } },
  2: { type: 'IMAGE', data: { src: 'javascript:alert(1)' } },
}

const paragraph = (text: string, more?: Partial<Block>): Block => ({ type: 'unstyled', text, ...more })
const range = (offset: number, length: number) => ({ offset, length })

// In the second row the emoji takes two UTF-16 units but counts as one, so offset 1 is "a". Bold
// covers "ab"; italic starts at "b" and reaches past the end of the text, which must do no harm.
test.each<[string, Block[], string]>([
  ['markup stays text', [paragraph('<b>')], '<p>&lt;b&gt;</p>'],
  [
    'styles overlap, counted in code points',
    [
      paragraph('😀abc', {
        inlineStyleRanges: [
          { ...range(1, 2), style: 'BOLD' },
          { ...range(2, 9), style: 'ITALIC' },
        ],
      }),
    ],
    '<p>😀<b>a</b><i><b>b</b></i><i>c</i></p>',
  ],
  [
    'only safe addresses become links',
    [
      paragraph('ab', {
        entityRanges: [
          { ...range(0, 1), key: 0 },
          { ...range(1, 1), key: 1 },
        ],
      }),
      { type: 'atomic', text: ' ', entityRanges: [{ ...range(0, 1), key: 2 }] },
    ],
    '<p><a href="https://a.example/">a</a>b</p>',
  ],
  [
    'a bare address is linked without its full stop',
    [paragraph('😀 www.b.example.')],
    '<p>😀 <a href="https://www.b.example">www.b.example</a>.</p>',
  ],
  [
    'neighbouring items share a list',
    ['ordered-list-item', 'ordered-list-item', 'unknown', 'unordered-list-item'].map((type) => ({ type, text: 'x' })),
    '<ol><li>x</li><li>x</li></ol><p>x</p><ul><li>x</li></ul>',
  ],
])('%s', (_, blocks, markup) => {
  // Filled by `ref` while `draw` runs.
  let body!: HTMLDivElement
  draw(() => (
    <div ref={body}>
      <RichText content={{ blocks, entityMap }} />
    </div>
  ))
  // Drops the attributes that the table doesn't care about, so that its rows can stay short.
  expect(body.innerHTML.replace(/ (title|target|rel|style)="[^"]*"/g, '')).toBe(markup)
})
