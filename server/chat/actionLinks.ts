import type { MessageRecord } from '../../client/foundation/data/records'
import { perServer } from '../core/area'
import type { Connection } from '../core/connection'
import { Registry } from '../core/registry'

type Handler = (caller: Connection, message: MessageRecord, params: unknown) => void

/** What the server does for a message's action link, by the link's `method_id`. Any area may add one. */
export const actionLinkHandlers = perServer(() => new Registry<Handler>('action link'))
