/*
 * Checks which typed texts are read as a video of the service and which are kept as plain
 * addresses.
 */
import { expect, test } from 'vitest'
import { parseStreamingSource } from './source'

// The cases cover other hosts, parameters before `v`, and text around the address. Without a known
// page word the first path segment is the id, hence 'channel' from /channel/news.
test.each([
  ['https://youtu.be/a-B_1', 'a-B_1'],
  ['https://www.youtube.com/watch?v=abc&t=20', 'abc'],
  ['https://youtube.com/watch?app=desktop&v=abc&t=20', 'abc'],
  ['https://m.youtube.com/live/abc?feature=share', 'abc'],
  ['https://music.youtube.com/shorts/abc', 'abc'],
  ['see //youtube.googleapis.com/v/abc for more', 'abc'],
  ['http://youtube.com/embed?clip=abc', 'abc'],
  ['https://www.youtube.com/channel/news', 'channel'],
])('%s names the video %s', (text, id) => {
  expect(parseStreamingSource(text)).toEqual({
    id,
    url: `https://www.youtube.com/embed/${id}`,
    thumbnail: `https://img.youtube.com/vi/${id}/0.jpg`,
  })
})

// '@' can't be part of an id, so the first address doesn't match although its host does.
test.each(['https://www.youtube.com/@news/live', 'https://video.example/abc', ''])('"%s" stays as typed', (url) => {
  expect(parseStreamingSource(url)).toEqual({ url })
})
