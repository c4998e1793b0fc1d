/*
 * Checks the curl command written for an app's endpoint, line by line. The cases run from a bare
 * address to parts that a shell, a terminal or curl itself would act on.
 */
import { expect, test } from 'vitest'
import { curl } from './curl'

// Each row holds a title, a request without its root, and the expected lines. In the first, a
// parameter fills one place: with id 7, '/a/:id/:id' becomes '/a/7/:id'.
test.each<[string, Omit<Parameters<typeof curl>[0], 'root'>, string[]]>([
  ['a bare address', { path: '/a/:id/:id', params: { id: 7 } }, ['curl -X GET http://h/a/7/:id']],
  [
    'query, headers and a record',
    {
      method: 'post',
      path: '/run',
      query: { a: 1, b: 2 },
      headers: { 'X-Custom': 'v', Accept: '' },
      content: { k: 'v' },
    },
    [
      "curl -X POST 'http://h/run?a=1&b=2'",
      '-H "x-custom: v"',
      '-H "accept;"',
      '-H "content-type: application/json"',
      `--data-binary '{"k":"v"}'`,
    ],
  ],
  [
    'a type of its own',
    { path: '/', headers: { 'Content-Type': 'a/b' }, content: [] },
    ['curl -X GET http://h/', '-H "content-type: a/b"', "--data-binary '[]'"],
  ],
  [
    'what a shell would act on',
    { method: 'get;id', path: '/$(id)', headers: { a: '`id`"' }, content: "'; id #" },
    ["curl -X 'GET;ID' 'http://h/$(id)'", `-H 'a: \`id\`"'`, `--data-binary ''\\''; id #'`],
  ],
  [
    'what a terminal would take as keys',
    { path: '/', headers: { a: '\x03id' }, content: '\x1b[201~\x15\x7fid\n' },
    ['curl -X GET http://h/', "-H 'a: id'", "--data-binary '[201~id\n'"],
  ],
  ['a parameter that aims at the host', { path: '/a', params: { '//h': '://evil' } }, ['curl -X GET http://h/a']],
  [
    'an object that is no text',
    { path: '/:a', params: { a: { toString: 1 } } },
    [`curl -X GET 'http://h/{"toString":1}'`],
  ],
  [
    'the name of a local file',
    { path: '/', headers: { '@secrets': '' }, content: '@secrets' },
    ['curl -X GET http://h/', "--data-raw '@secrets'"],
  ],
])('writes %s', (_, request, lines) => {
  // The root ends in a slash and the paths start with one, so every case also checks that they
  // join with a single slash. Splitting at the backslash, line break and indent proves the
  // continuation exact.
  expect(curl({ root: 'http://h/', ...request }).split(' \\\n    ')).toEqual(lines)
})
