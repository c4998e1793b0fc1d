/*
 * Checks the previews on two levels: the choices made from an entry's metadata as plain values,
 * and the widgets as `draw` puts them on the page with a message's `urls`. Importing './Preview'
 * fills the slot that draws them, so it must stay although no name is taken from it.
 */
import { expect, test } from 'vitest'
import { setSettings } from '../../../testing/given'
import { draw, find, list } from '../../../testing/messageList'
import { shown } from '../../../testing/messageText'
import { ChatMessage } from '../../foundation/data/collections'
import type { UrlEntry } from '../../foundation/data/records'
import { flush } from '../../platform/reactivity'
import { withMusicLinks } from './musicLinks'
import './Preview'
import { descriptionOf, imageOf, widgetFor } from './urlEntry'

const site = 'https://127.0.0.1:1'
/**
 * `host` changes only `parsedUrl`, not `url`, so a row can pose as the music service while its
 * address stays on `site`.
 */
const entry = (meta: UrlEntry['meta'], contentType = 'text/html', host = '127.0.0.1:1'): UrlEntry => ({
  url: `${site}/page`,
  parsedUrl: { host, protocol: 'https:' },
  headers: { contentType },
  meta,
})

// Rows with two candidates pin the order of the checks: an image type and a video stream both win
// over `oembedHtml`. The music type counts only together with the music host, so on another host
// it stays a plain card.
test.each([
  [entry({ oembedHtml: 'x' }, 'image/png'), 'oembedImageWidget'],
  [entry({}, 'audio/mpeg'), 'oembedAudioWidget'],
  [entry({ twitterPlayerStreamContentType: 'video/mp4', oembedHtml: 'x' }), 'oembedVideoWidget'],
  [entry({ oembedHtml: 'x' }), 'oembedFrameWidget'],
  [entry({ ogType: 'music.song' }), 'oembedUrlWidget'],
  [entry({ ogType: 'music.song', oembedHtml: 'x' }, 'text/html', 'open.spotify.com'), 'oembedSpotifyWidget'],
])('%j is drawn by %s', (url, widget) => expect(widgetFor(url)).toBe(widget))

test('a card completes the address of its picture and tidies its description', () => {
  expect(imageOf(entry({ ogImage: '//cdn/a?b&amp;c' }))).toBe('https://cdn/a?b&c')
  expect(imageOf(entry({ twitterImage: '/a.png' }))).toBe(`${site}/a.png`)
  // Entities are decoded once: "&amp;lt;" ends as "&lt;" and not as "<".
  expect(descriptionOf(entry({ description: ' “Salt &amp; pepper &amp;lt;” ' }))).toBe('Salt & pepper &lt;')
})

test('hostile oEmbed markup keeps its words and one https player, and nothing that could run or restyle', () => {
  // The line feed in "java&#10;script:" matters, because browsers drop it when they read an
  // address.
  const oembedHtml = `<p class="pn-modal" style="position:fixed" onclick="alert(1)">Still <b>here${'\u0301'.repeat(100)}</b></p>
    <style>body { display: none }</style><script>alert(1)</script><img src="javascript:alert(1)" onerror="alert(1)">
    <a href="java&#10;script:alert(1)">bad</a><a href="${site}/good">good</a><form><input></form>
    <iframe src="javascript:alert(1)"></iframe><iframe src="http://127.0.0.1:1/"></iframe>
    <iframe src="${site}/player" srcdoc="<script>alert(1)</script>" height="90000"></iframe>
    <iframe src="${site}/another"></iframe>`
  draw({ urls: [entry({ oembedHtml, oembedTitle: 'Title', oembedUrl: 'javascript:alert(1)' })] })

  const preview = find('.message-oembed')!
  // The title keeps its word although its address is refused, and of the hundred accents 16 stay.
  expect(preview.textContent).toMatch(/^TitleStill here\u0301{16}\s+badgood\s*$/)
  expect(preview.outerHTML).not.toMatch(/alert|style|pn-modal|input/)
  expect([...preview.querySelectorAll('a')].map(({ href }) => href)).toEqual([`${site}/good`])
  // The script and http frames are dropped, and of the two https ones the first stays. Its height
  // of 90000 comes down to 400, and its `srcdoc` is gone.
  const [frame, ...more] = preview.querySelectorAll('iframe')
  expect([frame.src, frame.height, more]).toEqual([`${site}/player`, '400', []])
  expect([...frame.sandbox]).toContain('allow-scripts')
  expect([...frame.sandbox]).not.toContain('allow-top-navigation')

  // A change that leaves the markup alone must keep the very same element, since a new frame would
  // restart the player.
  ChatMessage.update('one', { $set: { pinned: true } })
  flush()
  expect(find('iframe')).toBe(frame)
})

test('an entry cannot name any template of the client', () => {
  draw({ urls: [{ ...entry({ title: 'Title' }), _overrideTemplate: 'avatar' }] })
  // The name is not among the widgets, so nothing is drawn, not even the card that the title would
  // otherwise give.
  expect(find('.message-below')?.children).toHaveLength(0)
})

test('a picture waits for the two clicks that the preferences ask for', () => {
  setSettings({
    Accounts_Default_User_Preferences_collapseMediaByDefault: true,
    Accounts_Default_User_Preferences_autoImageLoad: false,
  })
  draw({ urls: [entry({}, 'image/png')] })
  // The first click opens the collapsed preview, the second loads the picture. Before each of them
  // the picture must still be absent.
  for (const control of ['.collapse-switch', '.image-to-download']) {
    expect(find('.gallery-item')).toBeNull()
    find(control)!.click()
    flush()
  }
  expect(list.querySelector<HTMLImageElement>('.gallery-item')?.src).toBe(`${site}/page`)
})

// A match takes in the space on either side. In the second row the single space is used up by the
// first link, so the second is not found; two spaces in the third row let both through.
test.each([
  ['hear spotify:track:a1 now', ['track/a1']],
  ['spotify:track:a spotify:track:b', ['track/a']],
  ['spotify:track:a  spotify:user:b:playlist:c:d', ['track/a', 'user/b/playlist/c:d']],
  ['` spotify:track:a ` and ```\nspotify:track:b\n```', []],
])('"%s" links to %j', (msg, paths) => {
  const links = shown(withMusicLinks({ msg })).matchAll(/href="https:\/\/open\.spotify\.com\/([^"]*)"/g)
  expect(Array.from(links, ([, path]) => path)).toEqual(paths)
})
