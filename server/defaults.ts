import * as formatting from './areas/formatting'
import * as general from './areas/general'
import * as layout from './areas/layout'
import * as messageLists from './areas/messageLists'
import * as messages from './areas/messages'
import * as preferences from './areas/preferences'
import * as previews from './areas/previews'
import * as threads from './areas/threads'

const areas = [formatting, general, layout, messageLists, messages, preferences, previews, threads]

/** The default settings that affect how a message is drawn, for tests and benchmarks that run without a server. */
export const settings = Object.fromEntries(
  areas.flatMap((area) => area.settings.flat()).map(({ _id, value }) => [_id, value]),
)
