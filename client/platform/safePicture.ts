import { safeAddress } from './markup'

/**
 * Returns an untrusted URL only if it is safe to draw as a picture, sound or film. Unlike a link, it may hold the whole
 * file: nothing in it can run there.
 */
export const safePicture = (address: string | undefined) =>
  /^data:(image|audio|video)\//i.test(address ?? '') ? address : safeAddress(address)
