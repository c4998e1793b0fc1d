/*
 * Feeds typed messages to the Markdown renderer and compares the markup of the elements it
 * returns. The table covers ordinary chat habits, marks that must stay text, and addresses that
 * must not become links. The tests after it cover the limits on nesting and on costly texts, and
 * the narrower rules for the consent text.
 */
import { expect, test } from 'vitest'
import { renderInlineMarkdown, renderMarkdown } from './markdown'

/**
 * Strings become text nodes, which `innerHTML` writes escaped: "&lt;img" in a result proves that
 * the tag was shown as text and no element was made.
 */
const markup = (content: (Node | string)[]) => {
  const holder = document.createElement('div')
  holder.append(...content)
  // Both attributes must be there, in this order, to shrink to NEW, so a link that lost its `rel`
  // would fail the comparison.
  return holder.innerHTML.replaceAll(' target="_blank" rel="noopener noreferrer"', ' NEW')
}

// In "20*30*40" a digit stands before each asterisk, so they stay; "请*务必*" follows a letter
// without case and becomes bold. "java&Tab;script:x" is decoded to a tab, which is dropped before
// the scheme is compared, so the address is refused and the text stays as typed.
test.each([
  ['*a* **b** _c_', '<p><strong>a</strong> <strong>b</strong> <em>c</em></p>'],
  ['~€12~ ~~11~~ 9~12 or 14~18', '<p><del>€12</del> <del>11</del> 9~12 or 14~18</p>'],
  ['20*30*40 m²*2*3, Kund*innen und Köch*innen', '<p>20*30*40 m²*2*3, Kund*innen und Köch*innen</p>'],
  ['(*a*) b**c**d 请*务必*确认', '<p>(<strong>a</strong>) b<strong>c</strong>d 请<strong>务必</strong>确认</p>'],
  ['1/5(월)~1/9(금) 10시~18시, *~€12~ ~~11~~', '<p>1/5(월)~1/9(금) 10시~18시, *<del>€12</del> <del>11</del></p>'],
  ['one\ntwo  \nthree', '<p>one\ntwo<br>three</p>'],
  ['see www.shop.example/a--b', '<p>see <a href="http://www.shop.example/a--b" NEW>www.shop.example/a--b</a></p>'],
  ['"It\'s *so*" -- (c)... `"x"`', '<p>“It’s <strong>so</strong>” – ©… <code translate="no">"x"</code></p>'],
  ['&copy; &lt;b&gt; &#38;amp; \\*', '<p>© &lt;b&gt; &amp;amp; *</p>'],
  ['<img src=x onerror=alert(1)> *a*', '<p>&lt;img src=x onerror=alert(1)&gt; <strong>a</strong></p>'],
  ['<div>\n*a*\n</div>', '<p>&lt;div&gt;\n<strong>a</strong>\n&lt;/div&gt;</p>'],
  ['[ ](https://a.example/?msg=b) c', '<p> c</p>'],
  ['[a](JavaScript:alert(1))', '<p>[a](JavaScript:alert(1))</p>'],
  ['[a](java&Tab;script:x)', '<p>[a](java&amp;Tab;script:x)</p>'],
  ['![a](data:text/html,x)', '<p>![a](data:text/html,x)</p>'],
  ['![a](https://a.example/b.svg)', '<p><a href="https://a.example/b.svg" NEW>a</a></p>'],
  ['3. a\n4. [x] b', '<ol start="3"><li>a</li><li>[x] b</li></ol>'],
  ['|a|\n|-:|\n|b|', '<table><tr><th align="right">a</th></tr><tr><td align="right">b</td></tr></table>'],
])('a message %j', (text, html) => expect(markup(renderMarkdown(text))).toBe(html))

test('nesting ends at a hundred levels', () => {
  // Quotes at depths 0 to 99 become elements, which makes 100. What lies deeper is put in as raw
  // text.
  expect(markup(renderMarkdown(`${'>'.repeat(150)} deep`)).match(/<blockquote>/g)).toHaveLength(100)
})

test('what would take seconds to read or to lay out is not: too many marks, and accents without end', () => {
  const marks = '_a]'.repeat(10_000)
  // The tags are taken out because only the text counts here: all 30,000 characters must still be
  // there, in order.
  expect(markup(renderMarkdown(marks)).replace(/<[^>]*>/g, '')).toBe(marks)
  expect(markup(renderMarkdown(`e${'\u0301'.repeat(30_000)}`))).toBe(`<p>e${'\u0301'.repeat(16)}</p>`)
})

test('the consent text has emphasis and written links, and nothing else', () => {
  // Single asterisks give `em` here, but `strong` in a chat. The heading mark, the bare address
  // and the straight quotes stay as they are.
  const text = '# *a* **b** [Company] [c](/d) www.e.example "f" <b>'
  expect(markup(renderInlineMarkdown(text))).toBe(
    '# <em>a</em> <strong>b</strong> [Company] <a href="/d" NEW>c</a> www.e.example "f" &lt;b&gt;',
  )
})
