import { oneAtATime } from '../../platform/requests'
import { handleError } from '../../shell/errors'

export type CallAction = 'start' | 'join' | 'answer' | 'hangup'

/** What the call buttons run. Joining twice would close the first window, and so hang up. */
export const callControl = oneAtATime(async (action: CallAction, rid: string, callId: string = '') => {
  try {
    const { VyloCallManager } = await import('./VyloCallManager')
    await VyloCallManager[action](rid, callId)
  } catch (error) {
    handleError(error)
  }
})
