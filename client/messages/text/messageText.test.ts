/*
 * Pins the markup that typed text turns into after running through the chain of `renderChain.ts`.
 * Tables pair a text with its expected markup, and `shown` or `renderMessageBody` renders it under
 * the settings chosen with `setSettings`. Colours and formulas are loaded on demand, so their
 * tests poll until a later rendering has them. Rendering is also reactive, so some tests keep an
 * `autorun` as a reader and collect each body it produces.
 */
import { describe, expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { shown } from '../../../testing/messageText'
import { Users } from '../../foundation/data/collections'
import { autorun, flush } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { fillPlace, renderAttachments, renderMessageBody } from './renderChain'

describe('markdown', () => {
  // The rows also fix what is no mark: `snake_case_name` keeps its underscores and `* one` its
  // star, yet `2*3*4` turns bold in the middle. Headings and quotes swallow the line break after
  // them.
  test.each([
    [
      'nothing but words, it\'s "plain" & <simple>',
      'nothing but words, it&#39;s &quot;plain&quot; &amp; &lt;simple&gt;',
    ],
    ['two\nlines', 'two<br>lines'],
    ['*bold* and **bold**', '<strong>bold</strong> and <strong>bold</strong>'],
    ['_it_ and __it__, ~no~', '<em>it</em> and <em>it</em>, <strike>no</strike>'],
    ['*_~all~_*', '<strong><em><strike>all</strike></em></strong>'],
    ['2*3*4', '2<strong>3</strong>4'],
    ['snake_case_name (_no_)', 'snake_case_name (_no_)'],
    ['* one\n* two', '* one<br>* two'],
    ['# A title\ntext', '<h1>A title</h1>text'],
    ['# A title\n> a quote', '<h1>A title</h1><blockquote>a quote</blockquote>'],
    ['#### four', '<h4>four</h4>'],
    ['##### five', '##### five'],
    ['#none\n#  none', '#none<br>#  none'],
    ['# ends  here', '<h1>ends </h1> here'],
    ['a\n> one\n> *two*\n\nb', 'a<blockquote>one</blockquote><blockquote><strong>two</strong></blockquote>b'],
    ['>>>\none\n\ntwo\n<<<\nb', '<blockquote>one<br><br>two</blockquote>b'],
    ['>>> open', '<blockquote>&gt;&gt; open</blockquote>'],
    [
      '[a *b*](https://a.example/x_y*z*?a=1&b=2)',
      '<a href="https://a.example/x_y*z*?a=1&amp;b=2">a <strong>b</strong></a>',
    ],
    ['[ ](https://a.example/?msg=b) c', '  c'],
    ['[a](https://a.example/(b))', '<a href="https://a.example/(b">a</a>)'],
    [
      '[[a]](https://a.example)[b](https://b.example)',
      '[[a]](<a href="https://a.example">https://a.example</a>)<a href="https://b.example">b</a>',
    ],
    [
      '[`a`](https://a.example)',
      '<a href="https://a.example"><span><code class="code-colors inline" translate="no">a</code></span></a>',
    ],
    ['<https://a.example|a *b*>', '<a href="https://a.example">a <strong>b</strong></a>'],
    [
      '[a](ftp://a.example) [a](HTTPS://a) [a](https://)',
      '[a](ftp://a.example) [a](<a href="HTTPS://a">HTTPS://a</a>) [a](https://)',
    ],
    [
      '![a "b"](https://a.example/c.png)',
      '<a href="https://a.example/c.png" title="a &quot;b&quot;"><div class="inline-image" style="background-image: url(&quot;https://a.example/c.png&quot;);"></div></a>',
    ],
  ])('%j', (typed, markup) => expect(shown(typed)).toBe(markup))

  // `shown` leaves the marks out, but the body still holds them as text, so its `textContent` must
  // equal what was typed.
  test('marks are copied with the text', () => {
    const place = new DOMParser().parseFromString(renderMessageBody({ msg: '> *a* `b`' }).html, 'text/html')
    expect(place.body.textContent).toBe('> *a* `b`')
  })

  test('each part of it can be off', () => {
    // Bare links are off too, or the address would become a link of its own once markdown leaves
    // it alone.
    setSettings({ Markdown_Headers: false, Markdown_SupportSchemesForLink: '', AutoLinker: false })
    expect(shown('# a\n[a](http://a.example)')).toBe('# a<br>[a](http://a.example)')
    // Even with the parser disabled, the blank link at the start is taken out. The line break
    // stays a plain newline here.
    setSettings({ Markdown_Parser: 'disabled' })
    expect(shown('[ ](https://a.example/channel/b?msg=c) *a*\n`b`')).toBe('*a*\n`b`')
  })

  test('an address on this server opens in the same window', () => {
    // Resolving against `document.baseURI` gives an absolute address on the server the tests run
    // on. It is linked once through markdown and once bare, hence two empty targets before the
    // foreign one.
    const here = new URL('x', document.baseURI)
    const body = renderMessageBody({ msg: `[a](${here}) ${here} https://a.example` }).html
    expect([...body.matchAll(/target="(\w*)"/g)].map(([, target]) => target)).toEqual(['', '', '_blank'])
  })
})

describe('code', () => {
  const block = (code: string, language = '') =>
    `<pre><code class="code-colors hljs${language && ` language-${language}`}" translate="no">${code}</code></pre>`
  const inline = (code: string) => `<span><code class="code-colors inline" translate="no">${code}</code></span>`

  // A block drops the line break after it only when placeholders are revealed, so a quote, heading
  // or mention on the next line still finds its line start. Only a lower-case `ruby` on the
  // opening line or alone on the first line counts as a language, and not when it is all the code
  // there is. An unclosed fence runs to the end of the text.
  test.each([
    ['`*a* @all #fff https://a.example` b', `${inline('*a* @all #fff https://a.example')} b`],
    ['`a``b`', inline('a') + inline('b')],
    ['`a\nb`', '`a<br>b`'],
    ['`a`*b*', `${inline('a')}*b*`],
    ['a\n```\n<b>\n\n  *c*\n```\nd', `a<br>${block('&lt;b&gt;\n\n  *c*')}d`],
    ['see ```\na\n``` there', `see ${block('a')} there`],
    ['```\na\n``` ```b```\n```c```', `${block('a')} ${'``'}${inline('b')}${'``'}<br>${block('c')}`],
    ['```a```\n> b', `${block('a')}<blockquote>b</blockquote>`],
    ['```a```\n# b', `${block('a')}<h1>b</h1>`],
    ['```a```\n_b_', `${block('a')}<em>b</em>`],
    ['```a```\n@all', expect.stringMatching(/<\/pre><a [^>]*data-group="all"/)],
    ['``````', block('')],
    ['```ruby \nputs 1\n```', block('puts 1', 'ruby')],
    ['```\nruby\nputs 1\n```', block('puts 1', 'ruby')],
    ['```Ruby\nputs 1\n```', block('Ruby\nputs 1')],
    ['```ruby```', block('ruby')],
    ['left open ```\na\nb', `left open ${block('a\nb')}`],
  ])('%j', (typed, markup) => expect(shown(typed)).toEqual(markup))

  test.each([
    ['```sql\nselect 1 from a\n```', 'sql'],
    ['```elixir\ndefmodule A do\nend\n```', 'elixir'],
    ['```\nconst a = (b) => { return b.length }\nfunction c() { return a(null) }\n```', 'javascript'],
  ])('%j is coloured once the colours are there', async (msg, language) => {
    const bodies: string[] = []
    // The reader runs at once, before the colours have loaded, and again when they arrive. So
    // `bodies[0]` is the plain version and the last entry the coloured one.
    const reader = autorun(() => bodies.push(renderMessageBody({ msg }).html))
    expect(bodies[0]).not.toContain('hljs-')
    // The dot in the pattern doesn't cross line breaks, so the keyword must be on the first line
    // of the code. The third row names no language and expects it to be detected.
    await expect
      .poll(() => bodies.at(-1))
      .toMatch(new RegExp(`class="code-colors hljs language-${language}".*hljs-keyword`))
    reader.stop()
  })
})

describe('mentions', () => {
  const user = (username: string, label = username, title = label, kind = 'user') =>
    `<a class="mention-link mention-link--${kind}" data-username="${username}" title="${title}">${label}</a>`
  const group = (name: string) =>
    `<a class="mention-link mention-link--${name} mention-link--group" data-group="${name}">${name}</a>`
  const room = (id: string, name: string) =>
    `<a class="mention-link mention-link--room" data-channel="${id}">#${name}</a>`
  // Ann's name holds a room mention and a tag, so a label that isn't escaped and hidden from later
  // steps would show up. Ben has no name.
  const known = {
    mentions: [
      { _id: 'a', username: 'ann', name: 'Ann #help <b>' },
      { _id: 'b', username: 'ben' },
    ],
    channels: [{ _id: 'h1', name: 'help' }],
  }

  test.each([
    ['@ann and @all,\n@here', `${user('ann')} and ${group('all')},<br>${group('here')}`],
    ['*@ann* > @ann (@ann) x@ann', `<strong>${user('ann')}</strong> &gt; ${user('ann')} (@ann) x@ann`],
    ['@ann. @zoe @ann@b.example', '@ann. @zoe @ann@b.example'],
    ['#help (#help) #none', `${room('h1', 'help')} (#help) #none`],
    ['`@ann` [@ann](https://a.example)', expect.not.stringContaining('mention')],
  ])('%j', (msg, markup) => {
    setSettings({ AutoLinker: false })
    expect(shown({ msg, ...known })).toEqual(markup)
  })

  test('show real names where the server wants them', () => {
    setSettings({ UI_Use_Real_Name: true })
    expect(shown({ msg: '@ann @ben', ...known })).toBe(`${user('ann', 'Ann #help &lt;b&gt;', 'ann')} @ben`)
  })

  test('are linked unchecked in a message that is still being sent', () => {
    expect(shown({ msg: '@zoe #new', temp: true })).toBe(`${user('zoe')} ${room('new', 'new')}`)
  })

  test('of discussions show their titles, for which the server is asked one after another', async () => {
    let asked = 0
    let underWay = 0
    // Each call stays open for one timer tick, so a second one started meanwhile would raise
    // `underWay` to 2 and reject. Titles are numbered in the order of the answers, so "Lunch 2" on
    // room 2 also proves that the rooms are asked about in order.
    vi.spyOn(realtime, 'call').mockImplementation((async (_method: string, _id: string) => {
      expect(++underWay).toBe(1)
      await new Promise((resolve) => setTimeout(resolve))
      underWay--
      return { _id, t: 'c', prid: 'parent', fname: `Lunch ${++asked}` }
    }) as never)
    const channels = ['1', '2', '3'].map((_id) => ({ _id, name: _id.repeat(17) }))
    const text = () => shown({ msg: channels.map(({ name }) => `#${name}`).join(' '), channels })
    text()
    const titled = channels.map(({ _id }) => room(_id, `Lunch ${_id}`)).join(' ')
    await expect.poll(text).toBe(titled)
  })

  test('of the current user are marked', () => {
    Users.insert({ _id: 'me', username: 'ann' })
    flush()
    // The `kind` is pasted in after `mention-link--`, so this value yields two classes,
    // `mention-link--me` and `mention-link--user`.
    const [mine, other] = [user('ann', 'ann', 'ann', 'me mention-link--user'), user('ben')]
    expect(shown({ msg: '@ann @ben', ...known })).toBe(`${mine} ${other}`)
  })
})

describe('bare links', () => {
  const link = (address: string, label = address) => `<a href="${address}">${label}</a>`

  test.each([
    ['see https://a.example/b_(c)?d=1&e=2#f.', `see ${link('https://a.example/b_(c)?d=1&amp;e=2#f')}.`],
    [
      '(https://a.example), "https://b.example"',
      `(${link('https://a.example')}), &quot;${link('https://b.example')}&quot;`,
    ],
    ['Link:https://a.example/<b>', `Link:${link('https://a.example/')}&lt;b&gt;`],
    ['*https://a.example/b*', `<strong>${link('https://a.example/b')}</strong>`],
    [
      'www.a.example and a.b.org/c, a.com!',
      `${link('http://www.a.example', 'www.a.example')} and ${link('http://a.b.org/c', 'a.b.org/c')}, ${link('http://a.com', 'a.com')}!`,
    ],
    ['readme.md e.g. a.find a.community 1.5', 'readme.md e.g. a.find a.community 1.5'],
    ['ann.b+c@d.example, @d.com', `${link('mailto:ann.b+c@d.example', 'ann.b+c@d.example')}, @d.com`],
    [
      '+43 1 234 56 78 or 555-123-4567',
      `${link('tel:+4312345678', '+43 1 234 56 78')} or ${link('tel:5551234567', '555-123-4567')}`,
    ],
    ['2026-12-23 10:30, 10 000 000', '2026-12-23 10:30, 10 000 000'],
  ])('%j', (typed, markup) => expect(shown(typed)).toBe(markup))

  test('follow their settings', () => {
    setSettings({ AutoLinker_StripPrefix: true, AutoLinker_Email: false })
    expect(shown('https://www.a.example a@b.example')).toBe(`${link('https://www.a.example', 'a.example')} a@b.example`)
    setSettings({ AutoLinker: false })
    expect(shown('https://a.example')).toBe('https://a.example')
  })
})

describe('colours and issues', () => {
  const color = (typed: string) =>
    `<span class="message-color"><span class="message-color-sample" style="background-color:${typed}"></span>${typed.toUpperCase()}</span>`
  const issue = (number: number) => `<a href="https://a.example/${number}?b&amp;c=%s">#${number}</a>`

  // `#123` could be a colour or an issue. It becomes a colour because `hexcolor` runs before
  // `issuelink` in the chain, while the four digits of `#1234` are left for the issue step.
  test.each([
    ['#fff and #1d74f5.', `${color('#fff')} and ${color('#1d74f5')}.`],
    ['#abcdefa #12g x#fff', '#abcdefa #12g x#fff'],
    ['#123 #1234 #1234a #12.', `${color('#123')} ${issue(1234)} #1234a ${issue(12)}.`],
  ])('%j', (typed, markup) => {
    setSettings({ IssueLinks_Enabled: true, IssueLinks_Template: 'https://a.example/%s?b&c=%s' })
    expect(shown(typed)).toBe(markup)
  })
})

test('a shared place is a link to its map, whatever was typed', () => {
  // The record stores longitude first, whereas the map address wants latitude first, so 16.37 and
  // 48.2 swap places.
  const place = { msg: 'I am here', location: { coordinates: [16.37, 48.2] as [number, number] } }
  expect(shown(place)).toMatch(/^<a href="https:\/\/maps.google.com\/maps\?daddr=48.2,16.37">Shared.Location<\/a>$/)
  setSettings({ MapView_GMapsAPIKey: 'key' })
  expect(shown(place)).toContain('markers=color:gray%7Clabel:%7C48.2,16.37&amp;key=key"')
})

test('image recognition results become labels', () => {
  setSettings({ GoogleVision_Enable: true })
  // Only the first logo gets a label. The empty face gets none but still counts, so the second
  // one, at index 1, is called "Face 1".
  const attachment = {
    labels: ['sea'],
    safeSearch: { adult: true },
    colors: ['ff0000'],
    logos: ['A', 'B'],
    faces: [{}, { joy: true, anger: true }],
  }
  const message = { msg: '', attachments: [attachment] }
  const [drawn] = renderAttachments(message)!
  expect(drawn).toMatchObject({
    color: '#ff0000',
    labels: [
      { label: 'sea' },
      { label: 'NSFW', bgColor: 'red' },
      { label: 'Logo: A' },
      { label: 'Face 1: Joy, Anger' },
    ],
  })
  // `renderAttachments` copies the record only one level deep, so the step has to replace the
  // attachment. Changing it in place would alter the stored record and add the labels again on the
  // next rendering.
  expect(message.attachments[0]).toBe(attachment)
  expect(attachment.labels).toEqual(['sea'])
})

test('a highlight word leaves the emoji of its name', async () => {
  setSettings({ Accounts_Default_User_Preferences_highlights: ['smile'] })
  // Highlighting runs before the emoji step, so a mark set inside `:smile:` would keep it from
  // becoming an emoji. The other two words lack one of the colons and are marked.
  await expect
    .poll(() => shown(':smile: app:smile smile:'))
    .toMatch(/^<span class="emoji-sprite" .*highlight.*highlight/)
})

test('highlight words are marked, but not within URLs, HTML entities or other markup', () => {
  // `amp` and `39` also occur inside the entities of the escaped text, where a mark would break
  // them. `c++ (new)` holds characters that are special in a pattern, and the blank entry must
  // match nothing.
  setSettings({
    Accounts_Default_User_Preferences_highlights: ['app', 'c++ (new)', ' ', 'R&D', 'amp', '39'],
    AutoLinker: false,
  })
  const marked = (word: string) => `<span class="highlight-text">${word}</span>`
  expect(shown("App, apple's app. C++ (new) R&D & amp")).toBe(
    `${marked('App')}, apple&#39;s ${marked('app')}. ${marked('C++ (new)')} ${marked('R&amp;D')} &amp; ${marked('amp')}`,
  )
  expect(shown('https://a.example/app *app* `app`')).not.toContain('highlight')
  // The code is hidden behind a placeholder that begins and ends with `=!=`, so this word also
  // occurs inside it. A mark there would destroy the placeholder.
  setSettings({ Accounts_Default_User_Preferences_highlights: ['!='] })
  expect(shown('!`a` != b')).toMatch(
    /<code class="code-colors inline" translate="no">a<.* <span class="highlight-text">!=</,
  )
})

describe('formulas', () => {
  const all = { Katex_Dollar_Syntax: true, Katex_Parenthesis_Syntax: true }
  /** Each formula's source, in brackets when it stands on a line of its own. */
  const formulas = async (msg: string) => {
    // Until the renderer has loaded, `take` shows the source of each formula, so the class name
    // `katex` tells when it is ready.
    await expect.poll(() => renderMessageBody({ msg }).html).toContain('katex')
    const page = new DOMParser().parseFromString(renderMessageBody({ msg }).html, 'text/html')
    // KaTeX keeps the TeX source in an `annotation` element. Putting it in place of the drawn
    // formula makes the result comparable as text, in which marks such as `*b*` remain.
    for (const element of page.querySelectorAll('.katex')) {
      const source = element.querySelector('annotation')!.textContent
      element.replaceWith(element.parentElement!.matches('.katex-display') ? `[${source}]` : `(${source})`)
    }
    return page.body.textContent
  }

  // In the third row, `$$` finds no partner, so the search resumes one character later and `$a$`
  // matches. The blank between two lone dollars is no formula, which leaves them as typed until
  // `$b$`.
  test.each([
    ['$a_1*b*c_2$ *b*', '(a_1*b*c_2) *b*'],
    ['$$a$$ \\[b\\] \\(c<d\\)', '[a] [b] (c<d)'],
    ['$$a$ $ $ $b$', '$(a) $ $ (b)'],
    ['`$a$` $b$', '`$a$` (b)'],
  ])('%j', async (typed, text) => {
    setSettings(all)
    expect(await formulas(typed)).toBe(text)
  })

  test('neither lead anywhere nor run for long', async () => {
    setSettings(all)
    const bodies = ['$\\href{javascript:alert(1)}{x}$', '$\\def\\a{\\a\\a}\\a$ <b>', '$\\frac{$'].map((msg) => ({
      msg,
    }))
    // Loads the renderer first. Without it all three messages would be shown as typed, whatever
    // they contain.
    await formulas('$a$')
    const [link, endless, broken] = bodies.map((message) => renderMessageBody(message).html)
    // The address may remain as text in the annotation, so the pattern only rejects it right
    // before a closing quote, as at the end of an attribute.
    expect(link).not.toMatch(/<a[ >]|katex-error|javascript:alert\(1\)"/)
    expect(endless).toBe('$\\def\\a{\\a\\a}\\a$ &lt;b&gt;')
    expect(broken).toContain('katex-error')
  })

  test('stay as typed while they are off', () => {
    setSettings({ ...all, Katex_Enabled: false })
    expect(shown('$a$')).toBe('$a$')
  })
})

test('a feature that loads late takes its place in the chain, and what is on screen follows', () => {
  const bodies: string[] = []
  const reader = autorun(() => bodies.push(shown('hallo')))
  // The place is already a key of the map, so setting it keeps its position before `markdown`.
  // That is why the stars put in here come out as bold.
  fillPlace('autotranslate', () => (message) => {
    message.html = '*hello*'
  })
  // Changes are handled in batches. Without a flush between the two calls, the reader would never
  // see the filled place.
  flush()
  fillPlace('autotranslate', undefined)
  flush()
  expect(bodies).toEqual(['hallo', '<strong>hello</strong>', 'hallo'])
  reader.stop()
})
