/*
 * Checks what escaping, link addresses and sanitising keep and what they drop, and that markup
 * drawn on the page follows a reactive source. Where that source changes, `flush` is called before
 * the result is read. Two tests also limit the time that huge input may take.
 */
import { render } from 'solid-js/web'
import { expect, test } from 'vitest'
import { draw } from '../../testing/draw'
import { escapeHTML, filledWith, loadPurifier, Markup, safeAddress } from './markup'
import { purify } from './purifier'
import { flush, ReactiveVar } from './reactivity'

test('an escaped text reads the same in an element and in an attribute', () => {
  // The ready-made entity must come back as its five characters, not as a single ampersand.
  const text = `<b title='x'>"Tom" & \`Jerry\` &amp;</b>`
  const escaped = escapeHTML(text)
  const page = new DOMParser().parseFromString(
    `<p title="${escaped}">${escaped}</p><p title='${escaped}'></p>`,
    'text/html',
  )
  const [first, second] = page.querySelectorAll('p')
  expect([first!.textContent, first!.title, second!.title]).toEqual([text, text, text])
})

// A colon after a slash, a question mark or a hash belongs to no scheme, so those addresses pass.
// Browsers skip tabs, line breaks and leading control characters in an address, so a scheme
// written with them must be refused too.
test.each([
  ['https://a.example/?q=b:c', true],
  ['HTTP://a.example', true],
  ['mailto:ann@a.example', true],
  ['tel:+4312345', true],
  ['//a.example/x', true],
  ['/channel/a:b', true],
  ['channel/a?x=javascript:alert(1)', true],
  ['#a:b', true],
  ['', true],
  ['javascript:alert(1)', false],
  [' \u0001JavaScript:alert(1)', false],
  ['java\n\tscript\r:alert(1)', false],
  ['java script:alert(1)', false],
  ['data:text/html,<script>alert(1)</script>', false],
  ['vbscript:x', false],
  ['blob:https://a.example/1', false],
  ['file:///etc/passwd', false],
])('the URL %j is allowed in a link: %s', (address, safe) => {
  expect(safeAddress(address)).toBe(safe ? address : undefined)
})

test('sanitising keeps the formatting and removes scripts', () => {
  const clean = purify(
    `<p class="a" data-id="1" style="color: red" onclick="alert(1)">x<script>alert(1)</script></p>` +
      `<a href="javascript:alert(1)">y</a><img src="x" onerror="alert(1)"><iframe src="/"></iframe>`,
  )
  // The link loses its address but keeps its text; the script goes with all that is in it.
  expect(clean).toBe('<p class="a" data-id="1" style="color: red">x</p><a>y</a><img src="x">')
})

test("links that open another window can't reach back", () => {
  const link = new DOMParser()
    .parseFromString(purify('<a href="https://a.example" target="_blank" rel="nofollow">x</a>'), 'text/html')
    .querySelector('a')!
  expect(link.target).toBe('_blank')
  expect([...link.relList]).toEqual(['nofollow', 'noopener', 'noreferrer'])
})

test('drawn markup follows its source', async () => {
  const html = new ReactiveVar('<b>one</b><script>alert(1)</script>')
  const place = document.createElement('div')
  const end = render(() => <Markup as="span" class="body" html={html.get()} />, place)
  await expect.poll(() => place.innerHTML).toBe('<span class="body"><b>one</b></span>')
  html.set('<i>two</i>')
  flush()
  expect(place.innerHTML).toBe('<span class="body"><i>two</i></span>')
  end()
})

test('many elements without a letter are filled in at once, and the text keeps finding its direction', async () => {
  // Awaited first, so that the time below doesn't include the loading.
  await loadPurifier()
  // Hyphens have no direction of their own, so the search for one that `dir="auto"` asks for finds
  // none in all 20,000 elements.
  const text = new ReactiveVar('<i>-</i>'.repeat(20_000))
  const began = performance.now()
  const [element] = draw(() => <p dir="auto" ref={filledWith(() => text.get())} />).children
  expect(performance.now() - began).toBeLessThan(5000)
  text.set('<i>שלום</i>')
  flush()
  expect(element.matches(':dir(rtl)')).toBe(true)
})

test('an endless word is laid out at once, even if its letters join across elements, and reads the same', () => {
  const began = performance.now()
  // 90 letters stay below the 100 at which `breakUpWords` acts, so it has to add them up across
  // elements: 90, then 180. In all there are 50,000 + 500 × 90 = 95,000.
  const word = `${'ب'.repeat(50_000)}${`<i>${'ب'.repeat(90)}</i>`.repeat(500)}`
  const element = draw(() => <p style="width: 300px; overflow-wrap: anywhere" ref={filledWith(() => word)} />)
  // Asking for the height forces the layout, which puts it within the measured time.
  expect(element.firstElementChild!.getBoundingClientRect().height).toBeGreaterThan(1000)
  expect(performance.now() - began).toBeLessThan(2000)
  expect(element.textContent).toBe('ب'.repeat(95_000))
})
