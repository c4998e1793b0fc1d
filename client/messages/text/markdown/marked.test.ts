/*
 * Checks the markup that full markdown gives when it runs within the whole chain of message steps,
 * from escaping and links to mentions, emoji and coloured code. Settings are reset before each
 * test, and some tests then change a few. Where a result depends on something loaded or computed
 * in the background, the test polls, since rendering itself is synchronous and returns what is
 * ready.
 */
import { beforeEach, expect, test } from 'vitest'
import '../../../../testing/messageText'
import { setSettings } from '../../../../testing/given'
import { renderMessageBody } from '../renderChain'

/**
 * Being marked as still in sending, a message gets its mentions linked without the server having
 * recognised them.
 */
const body = (msg: string) => renderMessageBody({ msg, temp: true }).html.trim()

beforeEach(async () => {
  setSettings({ Markdown_Parser: 'marked', Katex_Dollar_Syntax: true, AutoLinker: false })
  // The parser's module loads on demand, and until then the markdown step is absent and "*a*"
  // stays as typed.
  await expect.poll(() => body('*a*')).toContain('<em>')
})

const link = '<a target="_blank" rel="nofollow noopener noreferrer" '

// Links with a blank label or a refused address leave just their label, and mentions or formulas
// inside code stay untouched.
test.each([
  ['a **b**\nc', '<p>a <strong>b</strong><br>c</p>'],
  ['> a', '<blockquote class="background-transparent-darker-before"><p>a</p>\n</blockquote>'],
  ['[*a*](https://a.example/?b=1&c "d")', `<p>${link}href="https://a.example/?b=1&amp;c" title="d"><em>a</em></a></p>`],
  ['[ ](https://a.example/?msg=b) c', '<p>  c</p>'],
  ['[a](javascript:alert(1)) <b onclick="x">', '<p>a &lt;b onclick=&quot;x&quot;&gt;</p>'],
  ['`<a> $b$ @ann`', '<p><code class="code-colors inline" translate="no">&lt;a&gt; $b$ @ann</code></p>'],
  ['```\n<a>\n```', '<pre><code class="code-colors hljs" translate="no">&lt;a&gt;</code></pre>'],
  [
    '```pn-modal-wrapper\na\n```',
    '<pre><code class="code-colors hljs language-pn-modal-wrapper" translate="no">a</code></pre>',
  ],
  ['|a|\n|-|\n|b|', expect.stringContaining('<td>b</td>')],
  [
    '[@ann](https://a.example "@ann #fff") @ann',
    expect.stringMatching(/title="@ann #fff">@ann<\/a> <a class="mention-link/),
  ],
])('%j', (typed, markup) => expect(body(typed)).toEqual(markup))

test('the label of a link may hold emoji, its title none', async () => {
  const label = '<span class="emoji-sprite" title=":tada:">🎉</span> party'
  await expect
    .poll(() => body('[:tada: party](https://a.example ":tada:")'))
    .toBe(`<p>${link}href="https://a.example" title=":tada:">${label}</a></p>`)
})

test('words are marked in its paragraphs', () => {
  setSettings({ Accounts_Default_User_Preferences_highlights: ['app'] })
  expect(body('app **app**').match(/highlight-text/g)).toHaveLength(1)
})

// Without breaks, the newline stays a newline in the paragraph instead of becoming a br.
test('its parts follow their settings', () => {
  setSettings({ Markdown_Marked_Tables: false, Markdown_Marked_Breaks: false, Markdown_Marked_Smartypants: true })
  expect(body('|a|\n|-|\n|b|')).not.toContain('<td>')
  expect(body('a\n"b" -- it\'s...')).toBe('<p>a\n“b” – it’s…</p>')
})

test.each([
  [true, 2],
  [false, 1],
])('with smart lists %s, two kinds of bullet make %i lists', (Markdown_Marked_SmartLists, lists) => {
  setSettings({ Markdown_Marked_SmartLists })
  expect(body('- a\n+ b').match(/<ul>/g)).toHaveLength(lists)
})

test('code that names its language is coloured', async () => {
  const code = '```js\nconst a = 1\n```'
  // The first rendering can still be plain, because colouring happens in a worker that must fetch
  // the language first.
  await expect
    .poll(() => body(code))
    .toMatch(/^<pre><code class="code-colors hljs language-js" translate="no"><span class="hljs-keyword">const/)
})

test('code that would take its grammar many seconds stays plain, and holds up neither the page nor the next', async () => {
  // 45,000 characters stay below the highlighter's limit of 50,000, so the grammar really runs and
  // has to be stopped by the time limit.
  const slow = `\`\`\`java\n${'$'.repeat(45_000)}\n\`\`\``
  const next = '```js\nlet b\n```'
  expect(body(slow) + body(next)).not.toContain('hljs-')
  const began = performance.now()
  await new Promise((resolve) => setTimeout(resolve, 100))
  // A timer of 100 ms fires late if the page's own thread is busy, so this would fail if the
  // colouring ran there.
  expect(performance.now() - began).toBeLessThan(1000)
  // The slow block may hold the worker for its full second before it is given up, hence the longer
  // timeout.
  await expect.poll(() => body(next), { timeout: 5000 }).toContain('hljs-keyword')
  expect(body(slow)).not.toContain('hljs-')
})
