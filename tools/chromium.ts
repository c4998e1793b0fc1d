import { findProgram } from './programs.ts'

/** The headless shell comes first: it has no windows of its own to draw, and takes less processor time. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** The browser that tests drive: the one named by CHROMIUM, or the first on PATH. */
export const chromium = () => process.env.CHROMIUM || findProgram(...names)

/**
 * Only a Chromium that isn't the headless shell needs these. In the shell, the widget's frame and its pop-out would no
 * longer share their storage, as they do on the server's own site.
 */
const ordinary = [
  // Replaces Playwright's own list, with which a frame of another site, such as the widget's, is denied its storage.
  '--disable-features=PaintHolding,HttpsUpgrades',
  // Else, when the page changes, the requests of such a frame go out although a test holds them.
  '--disable-site-isolation-trials',
]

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
    ...(chromium()?.includes('headless-shell') ? [] : ordinary),
  ],
}
