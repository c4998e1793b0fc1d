/*
 * Follows one reader through the translation of a room: a single message on request, then the
 * whole room, then back to originals. The test server's translations are recognizable by the
 * language code in front of the text.
 */
import { expect, test } from 'vitest'
import { postMessage } from '../../server/chat/messages'
import { startJourney } from '../../testing/journey'
import { openMessageMenu } from '../../testing/messageMenu'
import { openPanel } from '../../testing/tabButtons'

test("others' messages turn as their translations come, and one by one on request", async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('AutoTranslate_Enabled', true)
  // The server answers in "fil", so the region in the user's language must be dropped for a match.
  server.data.users.update('id-ann', { $set: { language: 'fil-PH' } })
  const ann = await open('ann', '/group/design')
  const say = (username: string, msg: string, more = {}) =>
    postMessage(server, { rid: 'id-design', msg, u: server.data.users.findOne({ username })!, ...more })
  const shown = (text: string) => ann.locator('.message').getByText(text, { exact: true })
  const act = async (text: string, action: string) => {
    const entry = ann.getByRole('menuitem', { name: action })
    // It comes some time after the setting, and then to menus that are opened anew.
    await expect
      .poll(async () => {
        // A menu left open by an earlier round would keep its old entries, so it is closed and
        // opened anew each time.
        if (await ann.getByRole('menu').isVisible()) await ann.keyboard.press('Escape')
        await (await openMessageMenu(ann.locator('.message', { hasText: text }))).waitFor()
        return entry.count()
      })
      .toBe(1)
    await entry.click()
  }

  await act('Then let it cover', 'Translate')
  await shown('(fil) Then let it cover the room there.').waitFor()

  const panel = await openPanel(ann, 'autotranslate')
  const toggle = panel.getByRole('switch')
  await panel.getByRole('button', { name: 'Edit' }).click()
  await panel.getByLabel('Language').selectOption('de')
  await panel.getByRole('button', { name: 'Save' }).click()
  await toggle.click()
  await ann.locator('.pn-header').getByRole('img', { name: 'Translated' }).waitFor()

  // Ann's own text stays as written although it has a translation. Only what she quotes from cy is
  // turned.
  say('ann', 'Mine', {
    translations: { de: 'Meins' },
    attachments: [{ author_name: 'cy', text: 'Quoted', translations: { de: 'Zitiert' } }],
  })
  // The tags have to appear as plain characters, in the translation as well as in the original.
  const { _id } = say('ben', '<b>Hello</b>')
  await shown('(de) <b>Hello</b>').waitFor()
  await shown('(de) Quoted').waitFor()
  await shown('Mine').waitFor()

  await act('Hello', 'View Original')
  // The edit replaces the record in the client. The wish for the original is kept apart from it
  // and must survive.
  server.data.messages.update(_id, { $set: { editedAt: new Date() } })
  await ann.locator('.message', { hasText: 'Hello' }).locator('.edited').waitFor()
  await shown('<b>Hello</b>').waitFor()

  server.faults.set({ method: 'autoTranslate.saveSettings', error: 'error-not-allowed' })
  await toggle.click()
  await ann.getByRole('alert').waitFor()
  // The refused change falls back to the saved position, which is on.
  expect(await toggle.isChecked()).toBe(true)

  await act('Hello', 'Translate')
  await shown('(de) <b>Hello</b>').waitFor()
  // Switching the feature off brings the original back in the open page, even for a message whose
  // translation was asked for.
  server.data.setSetting('AutoTranslate_Enabled', false)
  await shown('<b>Hello</b>').waitFor()
})
