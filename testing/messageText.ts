import { beforeEach, vi } from 'vitest'
import type { MessageRecord } from '../client/foundation/data/records'
import { settings } from '../client/foundation/settings'
import { renderMessageBody, startMessageTexts } from '../client/messages/text/renderChain'
import { accounts } from '../client/platform/accounts'
import { flush } from '../client/platform/reactivity'
import { settings as usual } from '../server/defaults'

vi.spyOn(accounts, 'userId').mockReturnValue('me')
startMessageTexts()

/** Each test begins with a new server's settings. */
export const set = (changes: Record<string, unknown>) => {
  for (const [key, value] of Object.entries(changes)) settings.dict.set(key, value)
  flush()
}
beforeEach(() => {
  for (const key of settings.dict.keys()) settings.dict.set(key, undefined)
  set({ ...usual, UI_Use_Real_Name: false })
})

/** A message's markup, without the marks that only copied text holds and without what every link has. */
export const shown = (message: string | Partial<MessageRecord>) =>
  renderMessageBody(typeof message === 'string' ? { msg: message } : message)
    .html.replace(/<span class="copyonly">.*?<\/span>/g, '')
    .replaceAll(' target="_blank" rel="noopener noreferrer"', '')
    .replaceAll(' class="background-transparent-darker-before"', '')
