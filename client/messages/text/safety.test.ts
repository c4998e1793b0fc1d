import { expect, test, vi } from 'vitest'
import '../../../testing/messageText'
import { setSettings } from '../../../testing/given'
import type { MessageRecord } from '../../foundation/data/records'
import { safeAddress } from '../../platform/markup'
import { renderMessageBody } from './renderChain'

const everything = {
  GoogleVision_Enable: true,
  IssueLinks_Enabled: true,
  IssueLinks_Template: 'https://a.example/%s',
  Katex_Dollar_Syntax: true,
  Accounts_Default_User_Preferences_highlights: ['script', 'a', 'x"'],
}

const harmless = /^(class|title|alt|style|target|rel|role|tabindex|data-\w+)$/

/** Lists anything that could run code, link somewhere unsafe or isn't our own markup. */
const faults = (html: string) => {
  const page = new DOMParser().parseFromString(html, 'text/html')
  const foreign = 'script, iframe, object, embed, style, form, input, b, img:not([alt])'
  for (const formula of page.querySelectorAll('.katex')) formula.remove()
  return [...page.body.querySelectorAll('*')].flatMap((element) => [
    ...(element.matches(foreign) ? [element.outerHTML] : []),
    ...[...element.attributes]
      .filter(({ name, value }) =>
        /^(href|src)$/.test(name) ? safeAddress(value) === undefined : !harmless.test(name),
      )
      .map(({ name, value }) => `${name}=${value}`),
  ])
}

const pieces = [
  ...'" · \' · ` · ``` · * · _ · ~ · > · # · | · ) · [ · ]( · ![ · $ · \\( · \\) · a · script · &quot; · &amp;'.split(
    ' · ',
  ),
  ...'<b> · <img src=x onerror=alert(1)> · " onmouseover="alert(1) · :tada: · :) · 🎉 · @ann · @all · #help · #fff'.split(
    ' · ',
  ),
  ...'https://a.example/ · [a](https://a.example/ · ![a · a.com/" · a@b.example · javascript://a · `"` · $"$'.split(
    ' · ',
  ),
  ...[' ', ' ', '\n', '\n', '\n>>>\n', '\n<<<'],
]

test.each(['original', 'marked'] as const)(
  'no mixture of marks, names and addresses breaks out (%s)',
  async (parser) => {
    setSettings({ ...everything, Markdown_Parser: parser })
    // Make sure that the lazily loaded steps take part.
    const drawn = () => renderMessageBody({ msg: '*b* $c$ 🎉' }).html
    await vi.waitUntil(() => /<(em|strong)>.*katex.*emoji-sprite/s.test(drawn()), { timeout: 10_000 })
    const name = '" onclick="alert(1)"><img src=x onerror=alert(1)> #help @all :tada:'
    const known = { mentions: [{ _id: name, username: 'ann', name }], channels: [{ _id: name, name: 'help' }] }
    // A seeded generator, so that failures are reproducible.
    let seed = 1
    const random = (below: number) => {
      seed = (seed * 48271) % 2147483647
      return seed % below
    }
    for (let round = 0; round < 4000; round++) {
      const msg = Array.from({ length: 2 + random(14) }, () => pieces[random(pieces.length)]).join('')
      const { html } = renderMessageBody({ msg, ...known })
      const found = faults(html)
      if (found.length > 0 || html.includes('=!=')) expect({ msg, found }).toBe('harmless')
    }
  },
)

test.each([
  'javascript:alert(1)',
  'JaVaScRiPt:alert(1)',
  'java\tscript:alert(1)',
  ' javascript:alert(1)',
  'javascript://%0aalert(1)',
  'javascript&colon;alert(1)',
  'javascript&#58;alert(1)',
  'vbscript:x',
  'data:text/html,<script>alert(1)</script>',
  'data://x,y',
])('%j leads nowhere, even where an administrator allows it', (address) => {
  setSettings({
    Markdown_SupportSchemesForLink: 'http,javascript,JavaScript, javascript,java\tscript,vbscript,data,.*,',
  })
  const { html } = renderMessageBody({ msg: `[a](${address}) ![a](${address}) <${address}|a> ${address}` })
  expect(html).not.toContain('<a')
})

test('no field of a record is trusted as HTML', () => {
  const forged = { msg: 'a =!=1=!=', html: '<b>x</b>', tokens: [{ token: '=!=1=!=', text: '<b>x</b>' }] }
  const before = structuredClone(forged)
  expect(renderMessageBody(forged as Partial<MessageRecord>).html).toBe('a =!=1=!=')
  expect(forged).toEqual(before)
})

test('no text takes long, however often it repeats a mark', () => {
  setSettings(everything)
  const marks = [
    '*',
    '_',
    '~',
    '`',
    '```',
    '```\n',
    '#',
    '# ',
    '# a ',
    '>',
    '> ',
    '> \n',
    '>>>\n',
    '\n',
    ' ',
    '<',
    '<<<\n',
    '[',
    ']',
    '](',
    '[a](',
    '![a](http://a',
    '[a](http://a)',
    '<http://a|',
    '|',
    '$',
    '$a',
    '$$a',
    '\\(',
    '\\[a',
    '@',
    '@a',
    '@a ',
    '#a ',
    '#123 ',
    'a',
    'a.',
    'a.com',
    'www.',
    'http://',
    'a-',
    '1',
    '1-',
    '+1 ',
    '(',
    ':',
    ':a',
    ':)',
    ' :',
    '🎉',
    '&',
    '"',
    "'",
    '_a ',
    ' _a',
    '*a\n',
    '.',
  ]
  renderMessageBody({ msg: marks.join(' ') })
  /** Times 100,000 characters split over the given number of messages. */
  const time = (mark: string, messages: number) => {
    const msg = mark.repeat(100_000 / messages / mark.length)
    const start = performance.now()
    for (let i = 0; i < messages; i++) renderMessageBody({ msg: `${msg}${i || ''}` })
    return performance.now() - start
  }
  const slow = marks.flatMap((mark) => {
    const taken = time(mark, 1)
    // Quadratic scanning would take seconds, and 20 times as long as in 20 pieces. A busy machine slows both alike.
    return taken > 500 && taken > 5 * time(mark, 20) ? [`${JSON.stringify(mark)}: ${taken.toFixed(0)} ms`] : []
  })
  expect(slow).toEqual([])
})
