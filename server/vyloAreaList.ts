import * as platform from './areas/vylo/platform'
import type { Area } from './core/area'

/** The areas that follow all others where the stand-in also plays the organisation platform. */
export const vyloAreas: Area[] = [
  // The others' samples build on its people and rooms.
  platform,
]
