import type { StreamingOptions } from '../streamingOptions'

const hosts = String.raw`(?:www.|m\.|music\.)?(?:youtube\.com|youtu\.be|youtube\.googleapis\.com)`
const pages = String.raw`(?:video/|embed/|live/|shorts/|watch\?(?:\S*?&)?v=|v/|embed\?clip=)`
const videoAddress = new RegExp(String.raw`//${hosts}/${pages}?([\w.%-]+)`)

export const videoSource = (id: string) => ({
  id,
  url: `https://www.youtube.com/embed/${id}`,
  thumbnail: `https://img.youtube.com/vi/${id}/0.jpg`,
})

/** Finds a video of the service in what the user typed. Any other address stays as it is. */
export const parseStreamingSource = (text: string): StreamingOptions => {
  const found = videoAddress.exec(text)
  return found ? videoSource(found[1]) : { url: text }
}
