import { beforeEach } from 'vitest'
import type { MessageRecord } from '../client/foundation/data/records'
import { renderMessageBody, startMessageTexts } from '../client/messages/text/renderChain'
import { clearSettings, setSettings, signInAs } from './given'
import { messageSettings } from './messageSettings'

signInAs('me')
startMessageTexts()

/** Each test begins with a new server's settings. */
beforeEach(() => {
  clearSettings()
  setSettings({ ...messageSettings, UI_Use_Real_Name: false })
})

/** A message's markup, without the copy-only markers and the attributes common to all links. */
export const shown = (message: string | Partial<MessageRecord>) =>
  renderMessageBody(typeof message === 'string' ? { msg: message } : message)
    .html.replace(/<span class="copyonly">.*?<\/span>/g, '')
    .replaceAll(' target="_blank" rel="noopener noreferrer"', '')
    .replaceAll(' class="background-transparent-darker-before"', '')
