import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The headless shell comes first: it has no windows of its own to draw, and takes less processor time. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const folders = (process.env.PATH ?? '').split(delimiter)

/** The browser that tests drive: the one named by CHROMIUM, or the first on PATH. */
export const chromium = () =>
  process.env.CHROMIUM ||
  names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file))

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
