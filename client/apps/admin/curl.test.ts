import { expect, test } from 'vitest'
import { curl } from './curl'

test.each<[string, Parameters<typeof curl>[0], string[]]>([
  ['a bare address', { url: '/a/:id/:id', params: { id: 7 } }, ['curl -X GET /a/7/:id']],
  [
    'query, headers and a record',
    {
      method: 'post',
      url: '/run',
      query: { a: 1, b: 2 },
      headers: { 'X-Custom': 'v', Accept: '' },
      content: { k: 'v' },
    },
    [
      "curl -X POST '/run?a=1&b=2'",
      '-H "x-custom: v"',
      '-H "accept;"',
      '-H "content-type: application/json"',
      `--data-binary '{"k":"v"}'`,
    ],
  ],
  [
    'a type of its own',
    { url: '/', headers: { 'Content-Type': 'a/b' }, content: [] },
    ['curl -X GET /', '-H "content-type: a/b"', "--data-binary '[]'"],
  ],
  [
    'what a shell would act on',
    { method: 'get;id', url: '/$(id)', headers: { a: '`id`"' }, content: "'; id #" },
    ["curl -X 'GET;ID' '/$(id)'", `-H 'a: \`id\`"'`, `--data-binary ''\\''; id #'`],
  ],
  ['the name of a local file', { url: '/', content: '@secrets' }, ['curl -X GET /', "--data-raw '@secrets'"]],
])('writes %s', (_, request, lines) => {
  expect(curl(request).split(' \\\n    ')).toEqual(lines)
})
