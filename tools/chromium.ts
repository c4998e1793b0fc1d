import { findProgram } from './programs.ts'

/** The headless shell comes first: it has no windows of its own to draw, and takes less processor time. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** The browser that tests drive: the one named by CHROMIUM, or the first on PATH. */
export const chromium = () => process.env.CHROMIUM || findProgram(...names)

export const launchOptions = {
  executablePath: chromium(),
  args: [
    // Without a graphics card, emulating one costs more than drawing without it.
    '--disable-gpu',
    '--disable-software-rasterizer',
    '--disable-quic',
    // A camera and a microphone that every page may use.
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
  ],
}
