/*
 * Checks the line that shows a room's last message: who is named as its author, and how the text
 * is flattened. Message types and the text rendering are started once for all cases, with a small
 * translation step of the test's own put in place. Each case then draws one message as seen by
 * ann.
 */
import { expect, test } from 'vitest'
import { draw } from '../../testing/draw'
import { signInAs } from '../../testing/given'
import { registerMessageTypes } from '../foundation/chat/messageTypes'
import type { MessageRecord } from '../foundation/data/records'
import { fillPlace, startMessageTexts } from '../messages/text/renderChain'
import { escapeHTML } from '../platform/markup'
import { LastMessage } from './LastMessage'

registerMessageTypes()
startMessageTexts()
// Replaces the text by its English translation, escaped because it is set as HTML. So "un\ndeux"
// must read "one two".
fillPlace('autotranslate', () => (message) => {
  if (message.translations) message.html = escapeHTML(message.translations.en)
})

const [ann, ben] = ['ann', 'ben'].map((name) => ({ _id: name, username: name }))

// Ann's own texts begin with "You:", but her system messages have no author. Ben is named in both,
// as the conversation isn't direct.
test.each<[Partial<MessageRecord>, string]>([
  [{ u: ann, msg: 'one\ntwo' }, 'You:one two'],
  [{ u: ben, msg: 'un\ndeux', translations: { en: 'one\n\ntwo' } }, 'ben:one two'],
  [{ u: ann, t: 'uj', msg: 'ann' }, 'Has joined the channel.'],
  [{ u: ben, t: 'uj', msg: 'ben' }, 'ben:Has joined the channel.'],
  [{ u: ben, t: 'room-archived', msg: '' }, 'ben:This room has been archived by ben'],
])('%j reads "%s"', (message, text) => {
  signInAs('ann')
  // The `_id` is needed: without one the component shows `msg` as it stands.
  const place = draw(() => <LastMessage message={{ _id: 'last', ...message }} isDirect={false} />)
  expect(place.textContent).toBe(text)
  expect(place.querySelector('br')).toBeNull()
})
