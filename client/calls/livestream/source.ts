import type { StreamingOptions } from '../streamingOptions'

const videoAddress =
  /\/\/(?:www.)?(?:youtube\.com|youtu\.be|youtube\.googleapis\.com)\/(?:video\/|embed\/|watch\?v=|v\/|embed\?clip=)?([\w.%-]*)/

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
