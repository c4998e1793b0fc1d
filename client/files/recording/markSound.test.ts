/*
 * Passes a recorded film through `markSound` and plays it to its end twice; an error message fails
 * the poll, since it is not `true`.
 */
import { expect, test } from 'vitest'
import address from './firefox.webm?url'
import { markSound } from './markSound'

test('what Firefox has recorded plays in Chrome, also again', async () => {
  const film = new Uint8Array(await (await fetch(address)).arrayBuffer())
  markSound(film)
  const video = document.createElement('video')
  video.muted = true
  video.src = URL.createObjectURL(new Blob([film]))
  for (let time = 1; time <= 2; time++) {
    await video.play()
    await expect.poll(() => video.error?.message ?? video.ended).toBe(true)
  }
})
