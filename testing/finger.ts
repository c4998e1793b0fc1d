import type { Page } from 'playwright'

/** Sends touches that cover as much as a finger does: browsers look all over it for something to click on. */
export const fingerOn = async (page: Page) => {
  const device = await page.context().newCDPSession(page)
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: { x: number; y: number }[]) =>
    device.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map((place) => ({ ...place, radiusX: 16, radiusY: 16 })),
    })
}
