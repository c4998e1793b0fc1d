/*
 * Draws messages with attachments in a real page and checks the elements that result, from plain
 * quotes and files to hostile input and very long texts. Most tests call `hang`, which draws one
 * message and flushes the pending reactive updates, and then query the shared `list` directly or
 * through `find`. User preferences and later changes of the message go through the collections, so
 * each such change needs a flush before the page is read. Preferences have to be set before
 * drawing where the first state matters.
 */
import { expect, test, vi } from 'vitest'
import { setSettings } from '../../../testing/given'
import { catchReportedErrors } from '../../../testing/reportedErrors'
import { ChatMessage, Users } from '../../foundation/data/collections'
import type { AttachmentRecord } from '../../foundation/data/records'
import { absoluteURL } from '../../platform/host'
import { loadPurifier } from '../../platform/markup'
import { flush } from '../../platform/reactivity'
import '../../shell/look/look.css'
import { draw, find, list } from '../../../testing/messageList'
import './Attachment'
import '../previews/Preview'

/**
 * Flushes at once, so that a test can query the page on its next line. Tests that need other
 * fields of the message, such as `msg` or `urls`, call `draw` themselves.
 */
const hang = (...attachments: AttachmentRecord[]) => {
  draw({ attachments })
  flush()
}

/**
 * Replaces the whole `settings` object of the user, so the preferences of an earlier call do not
 * add up with those of a later one.
 */
const prefer = (preferences: Record<string, unknown>) => {
  Users.update('me', { $set: { settings: { preferences } } })
  flush()
}

/**
 * A quote made today shows only the time of day, while the one from 2020 below shows its date too.
 */
const now = new Date()
const button = { type: 'button', text: 'Go' }
/**
 * Twice as wide as high. The test of the reserved space relies on this ratio.
 */
const picture = { title: 'sea.png', image_url: '/file-upload/sea.png', image_dimensions: { width: 400, height: 200 } }

/** Each selector must match an element with that text; null means it must match nothing. */
test.each<[string, AttachmentRecord, Record<string, string | RegExp | null>]>([
  [
    'a quote',
    { author_name: 'ben', text: 'Some *bold* words', ts: now, message_link: absoluteURL('channel/a?msg=b') },
    {
      '.attachment-author': 'ben',
      '.attachment-text strong': 'bold',
      '.time-link[href$="channel/a?msg=b"]:not([target=_blank])': /^\d+:\d+ [AP]M$/,
      '.attachment-title': null,
    },
  ],
  [
    'a quote that leads to another site',
    { author_name: 'ben', ts: now, message_link: 'https://a.example' },
    { '.time-link[target=_blank]': /M$/ },
  ],
  [
    'a quote of another day, without a way there',
    { author_name: 'ben', ts: new Date(2020, 1, 3, 4, 5), message_link: 'javascript:alert(1)' },
    { '.attachment .time': 'February 3, 2020 4:05 AM', a: null },
  ],
  [
    'a file',
    { title: 'a.txt', title_link: '/file/a.txt?b=c', title_link_download: true },
    {
      '.attachment-title > a[href="/file/a.txt?b=c"][target=_blank][rel~=noopener]': 'a.txt',
      '[href="/file/a.txt?b=c&download"][download="a.txt"]': '',
      '.collapse-switch': null,
    },
  ],
  [
    'a card',
    {
      color: 'good',
      pretext: '*now*',
      fields: [
        { title: 'One', value: 1, short: true },
        { title: 'Two', value: '*2*' },
        { type: 'pn-modal-wrapper', value: '*3*' },
      ],
      actions: [
        { ...button, url: 'https://a.example' },
        { ...button, type: 'menu', text: 'Stop' },
      ],
    },
    {
      '.attachment > :first-child': '*now*',
      '.attachment-block[style*="rgb(53, 172, 25)"]': '',
      '.attachment-field-short .markdown': '1',
      '.attachment-field:not(.attachment-field-short) strong': '2',
      '.attachment-field:nth-child(3)': '*3*',
      // External data must not be able to set our CSS classes.
      '.pn-modal-wrapper': null,
      '.actions-container a[href="https://a.example"][target=_blank]': 'Go',
      '.actions-container :nth-child(2)': null,
    },
  ],
  [
    'no frame',
    { color: 'none', text: 'a', pretext: '*b*', mrkdwn_in: ['pretext'] },
    { '.attachment-block': null, strong: 'b' },
  ],
  [
    "a film that can't be played",
    { video_url: 'a', video_type: 'video/none' },
    { '.attachment': /not support/, video: null },
  ],
  ['what nobody can read', { text: 'a', image_url: {} as string }, { '.body': 'Hello', '.attachment-text': 'a' }],
])('%s', (_, record, expected) => {
  catchReportedErrors()
  hang(record)
  // Soft expectations let the loop go on after a mismatch, so one run names all the selectors of a
  // case that fail.
  for (const [selector, text] of Object.entries(expected)) {
    // A string only has to be contained in the text. An expected '' therefore just demands that
    // the element exists, because a missing one gives undefined, which cannot match.
    if (text === null) expect.soft(find(selector), selector).toBeNull()
    else expect.soft(find(selector)?.textContent, selector).toMatch(text)
  }
})

// Puts markup into all the text fields and a script address into all the link and picture fields,
// because each field may be drawn by different code.
test('an attachment cannot run code, link to unsafe addresses or fetch what it should not', async () => {
  // Two ways to run code: one needs a click, the other starts by itself as soon as the picture
  // fails to load.
  const trap = '<b onclick="caught()">x</b><img src="x" onerror="caught()">'
  const astray = 'javascript:caught()'
  const texts = ['pretext', 'author_name', 'title', 'text', 'description', 'image_preview', 'color', 'type']
  const addresses = ['author_link', 'author_icon', 'message_link', 'title_link', 'thumb_url', 'image_url', 'audio_url']
  // Besides the plain fields, the nested lists carry the same values, and one field uses the
  // markup as its `type`.
  const record = {
    ...Object.fromEntries(texts.map((field) => [field, trap])),
    ...Object.fromEntries(addresses.map((field) => [field, astray])),
    ts: now,
    fields: [
      { title: trap, value: trap },
      { type: trap, value: trap },
    ],
    actions: [{ type: 'button', text: trap, image_url: astray, url: astray, msg: trap, msg_in_chat_window: true }],
    labels: [{ label: trap, bgColor: 'url(x)' }],
  }
  const caught = vi.fn()
  // Inline handlers look up names on the window, so the spy has to be global to be reached by
  // them.
  Object.assign(window, { caught })
  // Awaited before drawing, so that the purifier is loaded when the texts are drawn.
  await loadPurifier()
  // The record also quotes itself once, so the nested level is tested with the same fields. The
  // second attachment tries to leave the `url("…")` of a style and to add another address.
  hang({ ...record, attachments: [record] }, { image_url: 'a.png', image_preview: 'AAAA"), url("https://a.example' })
  // The record, its quote and the picture. Without this count, the next check would also pass if
  // nothing had been drawn.
  expect(list.querySelectorAll('.attachment')).toHaveLength(3)
  expect(find('.attachment b, [onclick], [onerror], [href^="javascript"], [src^="javascript"]')).toBeNull()
  const last = [...list.querySelectorAll('.gallery-item')].at(-1)!
  // Only letters and slashes are left of the preview: the quotes, brackets, comma, space, colon
  // and dot are gone, so the text cannot end the address and begin a second one.
  expect(getComputedStyle(last).backgroundImage).toBe('url("data:image/png;base64,AAAAurlhttps//aexample")')
  // The error event of a picture comes some time after it is inserted, so a check made at once
  // would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(caught).not.toHaveBeenCalled()
})

// A data address is accepted as the source of a picture but not as the target of a link.
// `author_link` and the `url` of the action hold the same address, and neither may become an
// anchor.
test('a picture may stand in its address, which is then no link', () => {
  const address = 'data:image/gif;base64,R0lGODlhAQABAAAAACw='
  const actions = [{ ...button, image_url: address, url: address }]
  hang({
    image_url: address,
    thumb_url: address,
    author_name: 'ben',
    author_icon: address,
    author_link: address,
    actions,
  })
  expect(list.querySelectorAll(`.attachment img[src="${address}"]`)).toHaveLength(3)
  expect(find('.attachment a')).toBeNull()
})

test('image recognition tells what a picture shows', () => {
  setSettings({ GoogleVision_Enable: true })
  // Labels may be plain strings or objects with a `label`. The adult mark adds one more label
  // after them.
  draw({ attachments: [{ ...picture, labels: ['sea', { label: 'Boat' }], safeSearch: { adult: true } }] })
  expect([...list.querySelectorAll('.image-label')].map(({ textContent }) => textContent)).toEqual([
    'sea',
    'Boat',
    'NSFW',
  ])
})

test('an image reserves its space, and waits for a click if the user prefers that', () => {
  prefer({ autoImageLoad: false })
  // Narrower than the 400 pixels of the picture, so the reserved box has to be scaled down and
  // still keep its ratio.
  list.style.inlineSize = '268px'
  hang(picture)
  // Measures the element that carries the inline size, which has to be there both before and after
  // the click.
  const size = () => {
    const { width, height } = find('.attachment-image [style]')!.getBoundingClientRect()
    return [width, height]
  }
  // There must be no image element at all, since one with this address would already fetch it.
  expect(find('img[src*="sea.png"]')).toBeNull()
  const held = size()
  expect(held[1]).toBe(held[0] / 2)
  find('.image-to-download')!.click()
  flush()
  expect(find('a[target=_blank] > img[src*="sea.png"]')).not.toBeNull()
  // The picture takes exactly the space that was held for it, so nothing around it moves.
  expect(size()).toEqual(held)
  // An update of the message must not hide the image again.
  ChatMessage.update('one', { $set: { attachments: [{ ...picture, description: 'The sea' }] } })
  flush()
  // Proves that the update has been drawn. Otherwise the next check could pass on the old
  // elements.
  expect(find('figcaption')!.textContent).toBe('The sea')
  expect(find('.image-to-download')).toBeNull()
})

test('no drawing that somebody has sent loads before a click, wherever it stands', () => {
  setSettings({ Markdown_SupportSchemesForLink: 'https' })
  const address = 'https://a.example/a.svg'
  // The undefined text overrides the 'Go' of `button`, which leaves the button nothing but its
  // picture.
  const actions = [{ ...button, text: undefined, url: 'https://a.example', image_url: address }]
  const parsedUrl = { host: 'a.example', protocol: 'https:' }
  const url = 'https://a.example/b'
  // The first attachment has a harmless name and no type of its own, and only `file` says that it
  // is a drawing. The others hide one in a thumbnail, a button, a nested quote and three kinds of
  // link preview.
  draw({
    msg: `![a](${address})`,
    file: { _id: 'a', name: 'b.png', type: 'image/svg+xml' },
    attachments: [
      { image_url: 'b.png' },
      { thumb_url: address, actions },
      { text: 'A quote', attachments: [{ image_url: 'b.png', image_type: 'image/svg+xml' }] },
    ],
    urls: [
      { url, parsedUrl, headers: { contentType: 'image/svg+xml' } },
      { url, parsedUrl, meta: { title: 'a', ogImage: address } },
      { url, parsedUrl, meta: { oembedHtml: `<img src="${address}">` } },
    ],
  })
  flush()
  // Avatars do not count. Elements with a style are included, because a picture can also be shown
  // as a background.
  const pictures = () => list.querySelectorAll('.message img:not(.avatar *), .inline-image[style]').length
  expect(pictures()).toBe(0)
  // The picture in the text turns into a plain link, so it has no box and is missing from the
  // seven below.
  expect(find(`.body a[href="${address}"]`)!.textContent).toBe('a')
  // This list is static: it keeps its length and order although the clicks replace the boxes on
  // the page.
  const boxes = list.querySelectorAll<HTMLElement>('.image-to-download')
  for (const box of boxes) box.click()
  flush()
  expect([pictures(), boxes.length]).toEqual([7, 7])
})

test('one click shows all that is collapsed, the next one hides it', () => {
  prefer({ collapseMediaByDefault: true })
  hang({ ...picture, text: 'Waves' }, { text: 'Others', title: 'Another' }, { image_url: 'a.png' })
  const [first, second, untitled] = [...list.querySelectorAll('.attachment')]
  // Whether the picture and the text of the first attachment are shown, in this order.
  const shown = () => [first!.querySelector('img') !== null, first!.textContent!.includes('Waves')]
  const toggle = (attachment: Element | undefined) => {
    attachment!.querySelector<HTMLElement>('.collapse-switch')!.click()
    flush()
  }
  // The preference hides only the picture at first. The first click then shows both, and the
  // second hides both.
  expect(shown()).toEqual([false, true])
  toggle(first)
  expect(shown()).toEqual([true, true])
  toggle(first)
  expect(shown()).toEqual([false, false])
  // The clicks on the first attachment have left its neighbour alone.
  expect(second!.textContent).toContain('Others')
  // The switch must be there even without a title to put it beside.
  toggle(untitled)
  expect(untitled!.querySelector('img')).not.toBeNull()
})

test('a long chain of quotes is drawn at once', () => {
  // `chain(2)` gives the texts 2, 1 and 0, each quoted by the one before, and the last has an
  // empty list.
  const chain = (depth: number): AttachmentRecord => ({
    text: `${depth}`,
    attachments: depth ? [chain(depth - 1)] : [],
  })
  hang(chain(40))
  expect(list.querySelectorAll('.attachment')).toHaveLength(41)
})

// Each row has a piece of text and the most characters that may be shown of it. Frequent changes
// of direction make a text costly to lay out, so those rows allow far less than plain Hebrew does.
test.each([
  ['turns with each letter', 'aא', 10_000],
  ['turns with each letter of an old script', 'a𐤀', 12_000],
  ['counts in Arabic', 'ع١', 10_000],
  ['turns with each sign', 'א⠿', 10_000],
  ['turns with unseen marks', 'א\u202a!\u202c', 10_000],
  ['turns with nothing but unseen marks', 'a\u202eb\u202c', 10_000],
  ['is in plain Hebrew', 'צה"ל שלום. ', 70_000],
])('quotes of a text that %s show at most what can be laid out at once', (_, piece, most) => {
  // About 450,000 characters in all, far above every limit. `repeat` drops the fraction: the piece
  // with the old letter has length 3, so it is repeated 1666 times.
  hang(...Array.from({ length: 90 }, () => ({ text: piece.repeat(5000 / piece.length) })))
  const { length } = [...list.querySelectorAll('.markdown')].map(({ textContent }) => textContent).join('')
  // The lower bound makes sure that the limit is not kept by showing next to nothing.
  expect([length > most / 2, length <= most]).toEqual([true, true])
})

test('all texts of a message share what they may become; the rest is shown as typed, as far as it goes', () => {
  const text = `${'*a* '.repeat(300)}\nend`
  // Two long texts in each of fifty attachments make a hundred. Formatting them all would create
  // 30,000 `strong` elements.
  hang(...Array.from({ length: 50 }, () => ({ text, fields: [{ title: 'b', value: text }] })))
  const formatted = () => [...list.querySelectorAll('.markdown')].map((element) => element.matches(':has(strong)'))
  expect(formatted().filter(Boolean)).toHaveLength(2)
  expect(list.querySelectorAll('*').length).toBeLessThan(4000)
  const texts = [...list.querySelectorAll('.markdown')].map(({ textContent }) => textContent)
  // The third text still has its asterisks, and its line break is not part of `textContent`. By
  // the last one the allowance is used up, so only the ellipsis remains.
  expect([texts[2], texts.at(-1)]).toEqual([`${'*a* '.repeat(300)}end`, '…'])
  // The allowance is counted anew for each drawing, so two texts are both formatted again.
  ChatMessage.update('one', { $set: { attachments: [{ text: '*short*' }, { text: `${text}!` }] } })
  flush()
  expect(formatted()).toEqual([true, true])
})
