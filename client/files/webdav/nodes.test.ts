/*
 * Checks the helpers for file lists at their edges: where a word starts, where a size changes its
 * unit, and where a name becomes too long.
 */
import { expect, test } from 'vitest'
import type { WebdavNode } from './names'
import { parentFolder, searchNodes, shorten, sizeText } from './nodes'

const names = ['Report.pdf', '2019-report.txt', 'old_report.txt', 'prepare.txt', 'a(1).png', 'Отчёт.odt']

// The underscore in `old_report.txt` is a word character, so `rep` finds no word start there; `(`
// and `*` are taken literally.
test.each([
  ['', names],
  ['rep', ['Report.pdf', '2019-report.txt']],
  ['.pdf', ['Report.pdf']],
  ['(', ['a(1).png']],
  ['*', []],
  ['отч', ['Отчёт.odt']],
])('searching for "%s"', (text, found) => {
  const nodes = names.map((basename) => ({ basename }) as WebdavNode)
  expect(searchNodes(nodes, text).map(({ basename }) => basename)).toEqual(found)
})

test('sizes count in steps of 1024', () => {
  // 1,048,575 bytes are 1023.999 KB, which two decimals round to 1024 KB.
  const texts = [0, 1023, 1024, 1536, 1024 ** 2 - 1, 1024 ** 2].map((size) => sizeText({ type: 'file', size }))
  expect(texts).toEqual(['0 B', '1023 Bytes', '1 KB', '1.5 KB', '1024 KB', '1 MB'])
})

test('a name is cut in the middle once it reaches the limit', () => {
  // 19 characters stay whole; 20 become the first 10, an ellipsis and the last 7.
  expect(shorten('abcdefghijklmno.txt', 20)).toBe('abcdefghijklmno.txt')
  expect(shorten('abcdefghijklmnop.txt', 20)).toBe('abcdefghij…nop.txt')
})

test('the parent of a folder, with or without its last slash', () => {
  expect(['/a/b/', '/a/b', '/a', '/', ''].map(parentFolder)).toEqual(['/a/', '/a/', '/', '/', '/'])
})
