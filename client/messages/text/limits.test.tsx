/*
 * Checks that costly or oversized messages become a bounded amount of markup under both parsers,
 * while ordinary formulas and accents still come through. Each test first waits for the parts that
 * load on demand, then renders a message and measures either its markup or the drawn page.
 */
import { describe, expect, test, vi } from 'vitest'
import { draw } from '../../../testing/draw'
import { setSettings } from '../../../testing/given'
import '../../../testing/messageText'
import { Markup } from '../../platform/markup'
import { renderMessageBody } from './renderChain'

/**
 * The length counts UTF-16 units, and repeat drops a fraction: "*_~" fits 1633 times into 4900.
 * The nested fractions rely on this, as their 7-unit piece fits 171 times into 1200 and needs 171
 * closing braces.
 */
const filled = (piece: string, length = 4900) => piece.repeat(length / piece.length)

const hostile = {
  'a macro': String.raw`\(\def\a#1{#1#1#1#1#1#1#1#1#1#1}\a{\a{\a{xxxxxxxxxxxxxxxxxxxx}}}\)`,
  'a count of columns': String.raw`\[\begin{alignedat}{9999999}a&b\end{alignedat}\]`,
  'a large matrix': String.raw`\(\begin{matrix}${filled(`${filled('1&', 60)}1\\\\`)}\end{matrix}\)`,
  'a smaller matrix': String.raw`\(\begin{matrix}${filled(`${filled('&', 60)}\\\\`, 240)}\end{matrix}\)`,
  'nested fractions': `\\(${filled('\\frac1{', 1200)}1${'}'.repeat(171)}\\)`,
  'many formulas': filled('\\(\\frac12\\)'),
  marks: filled('*_~'),
  'fewer marks': filled('*_~', 480),
  'nested marks': `${filled('*a _a ~a ', 1400)}b`,
  emoji: filled('🎉'),
  'emoji by name': filled(':a:'),
  'nested quotes': filled('>'),
  'many quotes': filled('>a\n\n'),
  'nested lists': filled('- '),
  'a wide table': `${filled('|a', 1200)}\n${filled('|-', 1200)}\n${filled('a\n', 2400)}`,
  brackets: filled('[a]('),
}

describe.each(['original', 'marked'] as const)('under the parser "%s"', (Markdown_Parser) => {
  const start = async () => {
    setSettings({ Markdown_Parser })
    const sample = () => renderMessageBody({ msg: '*b* \\(c\\) 🎉' }).html
    // Until parser, formulas and emoji have all loaded, texts stay plainer and the limits would be
    // met without testing anything. The sample's "*b*" becomes strong under one parser and em
    // under the other, so either counts.
    await vi.waitUntil(() => /<(em|strong)>.*katex.*emoji-sprite/s.test(sample()), { timeout: 20_000 })
  }

  test.each(Object.entries(hostile))('what a text becomes is bounded: %s', async (_, msg) => {
    await start()
    draw(() => <Markup class="body" html={renderMessageBody({ msg })} />)
    const body = document.querySelector('.body')!
    // Line breaks are left out here, as they have a higher limit of their own in the next test.
    expect(body.querySelectorAll(':not(br)').length).toBeLessThanOrEqual(2000)
    expect(body.querySelectorAll('.emoji-sprite').length).toBeLessThanOrEqual(300)
    // Dropping the text altogether would satisfy both limits above.
    expect(body.textContent).not.toBe('')
  })

  test('a long text keeps its lines up to a limit, and all of its words', async () => {
    await start()
    const body = draw(() => <Markup html={renderMessageBody({ msg: 'a\n'.repeat(30_000) })} />)
    expect(body.querySelectorAll('br').length).toBeLessThanOrEqual(4000)
    // Breaks may be cut from 30,000 to 4000, but each "a" must survive; whitespace is removed so
    // that only the letters count.
    expect(body.textContent!.replace(/\s/g, '')).toHaveLength(30_000)
  })

  test('a formula covers nothing beside it', async () => {
    await start()
    const msg = String.raw`\(a\rlap{\smash{\rule{50em}{50em}}}\)`
    draw(() => (
      <>
        <p id="neighbour" style="height: 100px" />
        <Markup class="body" html={renderMessageBody({ msg })} />
      </>
    ))
    const neighbour = document.getElementById('neighbour')!
    const { left, top } = neighbour.getBoundingClientRect()
    // The point lies halfway down the paragraph, which is 100px high. If the formula's 50em rule
    // spilled over it, the topmost element there would be part of the formula.
    expect(document.elementFromPoint(left + 100, top + 50)).toBe(neighbour)
  })

  test('a letter keeps its accents, but not thousands of them', async () => {
    await start()
    const shown = (msg: string) => renderMessageBody({ msg }).html
    expect(shown('e\u0323\u0302')).toContain('e\u0323\u0302')
    for (const accents of ['\u0301\u0316', '\u{1d165}', '\u{1f3fb}', '\u{1f3fb}\u0301']) {
      expect(shown(`a${accents.repeat(10_000)}`).length).toBeLessThan(500)
    }
  })

  test('formulas of a usual size are set', async () => {
    await start()
    for (const tex of [
      String.raw`\begin{alignedat}{2}a&=b\end{alignedat}`,
      String.raw`\left(\frac{a}{\sqrt{b}}\right)`,
    ]) {
      // Guards the other side: limits that are too strict would refuse these as well.
      expect(renderMessageBody({ msg: `\\[${tex}\\]` }).html).toContain('class="katex"')
    }
  })
})
