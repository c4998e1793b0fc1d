import { realtime } from '../../platform/realtime'

/** Returns the room's connection to the help desk, if it is valid. A cut must not pass for a missing one. */
export const fetchConnection = async (roomId: string) => {
  const connection = await realtime.call('getZendeskConfig', { roomId })
  return connection?.valid === true ? connection : undefined
}
