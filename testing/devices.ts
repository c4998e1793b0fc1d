import type { Page } from 'playwright'

/** Returns a function that tells the state of every camera and microphone track that the page opens from now on. */
export const watchTracks = async (page: Page) => {
  const tracks = await page.evaluateHandle(() => {
    const tracks: MediaStreamTrack[] = []
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      tracks.push(...stream.getTracks())
      return stream
    }
    return tracks
  })
  return () => tracks.evaluate((all) => all.map(({ readyState }) => readyState))
}
