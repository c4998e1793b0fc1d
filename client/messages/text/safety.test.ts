/*
 * Checks that typed text can't turn into markup that runs code, leads to a refused address or
 * leaves its place. Random nestings built from `words` and `marks` go through `renderMessageBody`,
 * and `faults` lists whatever it objects to in the parsed result. Further tests hand markup
 * straight to `admit`, forge fields of a record and time long repetitions.
 */
import { expect, test, vi } from 'vitest'
import '../../../testing/messageText'
import { dice } from '../../../testing/dice'
import { setSettings } from '../../../testing/given'
import type { MessageRecord } from '../../foundation/data/records'
import { safeAddress } from '../../platform/markup'
import { admit } from './gate'
import { renderMessageBody } from './renderChain'

/**
 * Turns on optional steps, so that their output takes part in the nesting too. One highlight word
 * ends in a quote, which has to be escaped before it can match.
 */
const everything = {
  GoogleVision_Enable: true,
  IssueLinks_Enabled: true,
  IssueLinks_Template: 'https://a.example/%s',
  Katex_Dollar_Syntax: true,
  Markdown_Marked_Smartypants: true,
  UI_Use_Real_Name: true,
  Accounts_Default_User_Preferences_highlights: ['script', 'a', 'x"'],
}

/**
 * Attributes that may hold any value. `href`, `src` and `style` are left out because `faults`
 * judges them by their value.
 */
const harmless = /^(class|title|alt|target|translate|rel|type|disabled|data-\w+)$/

/** Lists anything that could run code, link somewhere unsafe, leave its place or isn't our own markup. */
const faults = (html: string) => {
  const page = new DOMParser().parseFromString(html, 'text/html')
  // Bold is drawn as `strong`, so a `b` element can only stem from a typed tag. Of all inputs,
  // only a disabled checkbox is accepted.
  const foreign = 'script, iframe, object, embed, style, form, input:not([type=checkbox]:disabled), b, img:not([alt])'
  // Formulas carry inline styles of their own, which would all be reported below.
  for (const formula of page.querySelectorAll('.katex')) formula.remove()
  return [...page.body.querySelectorAll<HTMLElement>('*')].flatMap((element) => [
    ...(element.matches(foreign) ? [element.outerHTML] : []),
    ...[...element.attributes]
      .filter(({ name, value }) => {
        // `element.style` lists the properties the browser has parsed, so a declaration smuggled
        // in after the background image appears here under its own name.
        if (name === 'style') return [...element.style].some((property) => !/^background-(color|image)$/.test(property))
        return /^(href|src)$/.test(name) ? safeAddress(value) === undefined : !harmless.test(name)
      })
      .map(({ name, value }) => `${name}=${value}`),
  ])
}

const words = [
  ...'a · b · script · " · \' · &quot; · &amp; · ) · ] · > · \\ · javascript://a · a.com/" · a@b.example'.split(' · '),
  ...'<img/src=x onerror=alert(1) · " onmouseover="alert(1) · ");position:fixed;x:(" · </span> · <style>'.split(' · '),
  ...':tada: · :) · 🎉 · @ann · @all · #help · #fff · #12 · https://a.example/ · \n · \n · \n> · \n- · |'.split(' · '),
  ...['* · _ · ~ · ` · ``` · $ · \\( · \\) · [ · ]( · ![ · <'].flatMap((marks) => marks.split(' · ')),
]

/** Each holds others, where "·" stands. */
const marks = [
  ...'*·* _·_ ~·~ `·` ```\n·\n``` ```js\n·\n``` $·$ $$·$$ \\(·\\) \\[·\\] "·" (·)'.split(' '),
  ...'[·](http://a.example/·) ![·](http://a.example/·) <http://a.example/·|·> http://a.example/· @· #·'.split(' '),
  ...'<code>· <code>·</code> <pre>· <kbd>· <script>· <b>·</b> <a·href="·"> <!--·'.split(' '),
  ...[
    '\n>>>\n·\n<<<',
    '\n> ·',
    '\n# ·',
    '\n- ·',
    '\n|·|·|\n|-|-|\n|·|·|\n',
    '[·](http://a.example/ "·")',
    '[·]: http://a.example/·\n',
  ],
]

test.each(['original', 'marked'] as const)(
  'no nesting of marks, tags, names and addresses breaks out (%s)',
  async (parser) => {
    setSettings({ ...everything, Markdown_Parser: parser })
    // Make sure that the lazily loaded steps take part.
    const drawn = () => renderMessageBody({ msg: '*b* $c$ 🎉' }).html
    // Both parsers are covered by accepting either tag for `*b*`. The `s` flag lets the dots cross
    // line breaks.
    await vi.waitUntil(() => /<(em|strong)>.*katex.*emoji-sprite/s.test(drawn()), { timeout: 10_000 })
    // Serves as name and id alike, so it reaches labels as well as attributes. The mentions and
    // the emoji at its end would be replaced by later steps if the label weren't hidden from them.
    const name = '" onclick="alert(1)"><img src=x onerror=alert(1)> #help @all :tada:'
    const known = { mentions: [{ _id: name, username: 'ann', name }], channels: [{ _id: name, name: 'help' }] }
    // When a step throws, `build` only warns and the text is shown as typed, which `faults` would
    // accept. The warnings therefore count as findings.
    const refusals = vi.spyOn(console, 'warn')
    const { upTo, pick, some } = dice(1)
    // Each level passes on a smaller depth, so the nesting ends with plain words. The replacement
    // is a function so that every "·" gets a text of its own and a `$` in it isn't read as a
    // replacement pattern.
    const text = (depth: number): string =>
      some(() => (upTo(depth) > 0 ? pick(...marks).replaceAll('·', () => text(depth - 1)) : pick(...words)), 1, 4).join(
        pick('', ' '),
      )
    for (let round = 0; round < 4000; round++) {
      const msg = text(3)
      refusals.mockClear()
      const { html } = renderMessageBody({ msg, ...known })
      const found = [...faults(html), ...refusals.mock.calls.flat()]
      // A leftover `=!=` means that a placeholder wasn't replaced. The assertion is meant to fail
      // whenever it is reached, and prints the message with its findings.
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
  // Tries the address as a link, an image, a link in angle brackets and bare text. Images are
  // drawn inside a link, so one check covers all four.
  const { html } = renderMessageBody({ msg: `[a](${address}) ![a](${address}) <${address}|a> ${address}` })
  expect(html).not.toContain('<a')
})

test.each([
  '<img src="x" alt="" onerror="alert(1)">',
  '<a href="javascript:alert(1)" target="" rel="noopener noreferrer">a</a>',
  '<a href="https://a.example/" onclick="alert(1)" target="_blank" rel="noopener noreferrer">a</a>',
  '<div class="inline-image" style="background-image: url(&quot;a&quot;);position:fixed;inset:0;x:(&quot;&quot;);"></div>',
  '<div class="inline-image" style="background-image: url(&quot;a\n&quot;);"></div>',
  '<span class="katex"><span style="position:fixed;">a</span></span>',
  '<span style="top:-9em;position:relative;">a</span>',
  '<span class="katex" style="top:-9em;position:relative;">a</span>',
  '<span class="pn-modal">a</span>',
  '<svg><style>*{}</style></svg>',
  '<b>a</b>',
])('whatever a step lets through, the gate keeps out %j', (html) => expect(admit(html)).toBeUndefined())

test('no field of a record is trusted as HTML', () => {
  // `renderMessageBody` sets `html` and `tokens` after spreading the record, which overrides both
  // fields. The typed placeholder lacks the random part, so it stays text.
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
  // Warms up the steps, so that first-time costs don't count against the first mark.
  renderMessageBody({ msg: marks.join(' ') })
  /** Times 100,000 characters split over the given number of messages. */
  const time = (mark: string, messages: number) => {
    const msg = mark.repeat(100_000 / messages / mark.length)
    const start = performance.now()
    // The number at the end makes the 20 messages differ from each other.
    for (let i = 0; i < messages; i++) renderMessageBody({ msg: `${msg}${i || ''}` })
    return performance.now() - start
  }
  // Quadratic scanning would take seconds, and 20 times as long as in 20 pieces. A busy machine slows both alike.
  const isSlow = (mark: string) => {
    const taken = time(mark, 1)
    // The 20 pieces are only timed if the whole took over 500 ms. At 600 ms, pieces that take 100
    // ms in total make the mark slow, but 200 ms don't.
    return taken > 500 && taken > 5 * time(mark, 20)
  }
  // The machine may have paused once.
  const slow = marks.filter((mark) => isSlow(mark) && isSlow(mark))
  expect(slow).toEqual([])
})
