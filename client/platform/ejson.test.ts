/*
 * Checks that encoding and decoding undo each other and that decoding survives extreme depth.
 */
import { expect, test } from 'vitest'
import { decode, encode } from './ejson'

test('values survive encoding, including objects that look like its type markers', () => {
  const value = {
    ts: new Date(1_700_000_000_123),
    file: new Uint8Array([0, 127, 255]),
    list: [Number.NaN, Number.NEGATIVE_INFINITY, null, 'text', { deep: new Date(0) }],
    lookalike: { $date: 5 },
    nested: { $escape: { $date: new Date(7) } },
    selector: { $type: 'x', $in: [1] },
  }
  // `nested` gets a second `$escape` around its own, and `selector` none, as `$in` is no marker.
  expect(decode(JSON.parse(JSON.stringify(encode(value))))).toEqual(value)
  expect(encode(new Date(5))).toEqual({ $date: 5 })
  expect(encode({ $date: 5 })).toEqual({ $escape: { $date: 5 } })
})

test('of a value that is nested endlessly, the rest of the answer is kept', () => {
  const endless = JSON.parse(`{"list":${'['.repeat(50_000)}${']'.repeat(50_000)},"text":"a"}`)
  // `decode` cuts the list off below depth 200, so its recursion ends long before 50,000.
  expect(decode(endless)).toMatchObject({ text: 'a' })
})
