/*
 * Reads the notices that a build has left in `dist`, so it needs a finished build and fails
 * without one.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

test('the notices name what the build holds, however it came in, and give the text of each licence', () => {
  const parts = readFileSync('dist/notices.txt', 'utf8').split(/\n-{80}\n/)
  // Packages with the same text share one part, headed by their names with commas between, so the
  // heading is split and whole names are compared.
  const partOf = (name: string) => parts.find((part) => part.trim().split('\n')[0].split(', ').includes(name))
  expect(partOf('solid-js')).toContain('Permission is hereby granted')
  expect(partOf('@stacks/auth')).toContain('Permission is hereby granted')
  expect(partOf('pdfjs-dist')).toContain('Apache License')
  expect(partOf('@fontsource-variable/inter')).toContain('SIL OPEN FONT LICENSE')
  expect(partOf('lucide-static')).toContain('ISC')
  expect(partOf('emojibase-data')).toContain('MIT')
  expect(partOf('@breezystack/lamejs')).toMatch(/GNU LESSER GENERAL PUBLIC LICENSE.*GNU GENERAL PUBLIC LICENSE/s)
  expect(readFileSync('dist/livechat/notices.txt', 'utf8')).toContain('solid-js')
})
