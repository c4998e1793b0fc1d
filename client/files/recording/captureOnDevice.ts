import { deviceCapture } from './support'

/** Records with the phone's own screen. Resolves to nothing if that fails or the user leaves it. */
export const captureOnDevice = async (screen: 'captureAudio' | 'captureVideo', type: string) => {
  try {
    const [clip] = await new Promise<{ fullPath: string }[]>((resolve, reject) =>
      deviceCapture![screen](resolve, reject, { limit: 1 }),
    )
    const answer = await fetch(`/local-filesystem${clip.fullPath}`)
    return new Blob([await answer.blob()], { type })
  } catch (error) {
    console.error('Error code: ', (error as { code?: number }).code)
  }
}
