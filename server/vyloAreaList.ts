import * as calls from './areas/vylo/calls'
import * as customers from './areas/vylo/customers'
import * as helpdesk from './areas/vylo/helpdesk'
import * as news from './areas/vylo/news/area'
import * as platform from './areas/vylo/platform'
import * as polls from './areas/vylo/polls'
import * as services from './areas/vylo/services'
import type { Area } from './core/area'

/** The areas that follow all others where the stand-in also plays the organisation platform. */
export const vyloAreas: Area[] = [
  // The others' samples build on its people and rooms.
  platform,
  calls,
  polls,
  services,
  helpdesk,
  customers,
  news,
]
