/*
 * Seeds one room on the test server, opens it in Ann's page through a link that names a reply, and
 * then inspects the rendered rows. Preferences, the ignore list and the messages are written
 * before the page opens, so the first rendering already has them. The closing checks work on the
 * page's geometry, not on its markup alone.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { startJourney } from '../../testing/journey'
import { highlighted } from '../../testing/shownRoom'

test('the compact view shows whole texts, hides ignored ones, and opens the thread of a reply that is wanted', async () => {
  const { open, server } = await startJourney()
  const { users, subscriptions } = server.data
  users.update('id-ann', { $set: { settings: { preferences: { messageViewMode: 2 } } } })
  subscriptions.update('id-lunch-ann', { $set: { ignored: ['id-eve'] } })
  // Of the same millisecond, the server would give only the one that the link names.
  let now = Date.now()
  // `more` is spread last, so it can add a `tmid` or replace a default.
  const say = (who: string, msg: string, more = {}) =>
    postMessage(server, { rid: 'id-lunch', msg, u: users.findOne(`id-${who}`)!, ts: new Date(now++), ...more })
  const long = 'Soup again, as every day of this week. '.repeat(8)
  const first = say('ben', long)
  say('ben', long)
  say('eve', 'Nobody hears me')
  const { _id } = say('cy', 'With bread', { tmid: first._id })
  const ann = await open('ann', `/channel/lunch?msg=${_id}`, { viewport: { width: 1280, height: 800 } })

  await highlighted(ann, '.thread .message', 'With bread')
  const rows = ann.locator('.shown .messages-box .message')
  // The wait above proves that the reply has rendered in the thread, so its absence from the
  // room's rows is not just slowness.
  expect(await rows.filter({ hasText: 'With bread' }).count()).toBe(0)
  await rows.filter({ hasText: 'This message was ignored' }).waitFor()
  expect(await ann.getByText('Nobody hears me').isVisible()).toBe(false)
  // Probes a point 5 pixels inside the lower left corner of the body's last box. If the end of the
  // text were clipped or covered, another element or null would be found there, and `contains`
  // would give false.
  const areWhole = await rows.filter({ hasText: 'as every day' }).evaluateAll((all) =>
    all.map((row) => {
      const body = row.querySelector('.body')!
      const { left, top, height } = [...body.getClientRects()].at(-1)!
      return row.clientHeight < 200 && body.contains(document.elementFromPoint(left + 5, top + height - 5))
    }),
  )
  expect(areWhole).toEqual([true, true])
})
