/*
 * Runs the client in a browser against a test server and shows it content that is huge, grabs the
 * focus or spans several lines. The three tests check that the page stays responsive, that typing
 * reaches the composer, and that one-line places keep their height. Records go straight into the
 * server's data, as if ben had sent them, and the tests then wait for ann's page to show them.
 */
import { expect, test } from 'vitest'
import { startJourney } from '../../testing/journey'
import { box } from '../../testing/shownRoom'

const u = { _id: 'id-ben', username: 'ben' }
/**
 * One letter with 60,000 combining marks, which reads as a single character and offers no place to
 * break a line.
 */
const accents = `a${'\u0301'.repeat(60_000)}`
const many = <T>(count: number, item: T) => Array.from({ length: count }, () => item)
const marks = '*a* '.repeat(500)
/**
 * quotes(2) makes 70 + 70 × 70 = 4,970 quotes of 500 marked words each. At depth 1 the spread of
 * `false` adds nothing, which ends the recursion.
 */
const quotes = (depth: number): object[] =>
  many(70, { text: marks, ...(depth > 1 && { attachments: quotes(depth - 1) }) })
/**
 * `reduce` starts from the first item, undefined, so 1,299 quotes lie one inside the other.
 */
const endless = Array.from({ length: 1300 }).reduce((inner: object) => ({ text: 'a', attachments: [inner] }), {})

test('what a stranger posts holds up nobody', async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  await ann.locator('.shown .message').first().waitFor()
  await ann.evaluate(() => {
    new PerformanceObserver((tasks) => {
      // Leaves a mark in the page if a task takes more than two seconds. It has to be read before
      // the reload below, which wipes it.
      for (const { duration } of tasks.getEntries()) if (duration > 2000) document.body.dataset.stalled = 'yes'
    }).observe({ type: 'longtask' })
  })
  const hostile = [
    { alias: accents },
    { attachments: [{ text: `a${'\n'.repeat(100_000)}b` }] },
    { attachments: [{ text: 'W'.repeat(30_000) }] },
    { msg: '(x)'.repeat(30_000) },
    { attachments: [{ fields: [{ type: 'none', value: 'W'.repeat(100_000) }] }] },
    { blocks: [{ type: 'section', text: { type: 'plain_text', text: 'W'.repeat(100_000) } }] },
    { attachments: [{ title: accents, pretext: accents, fields: [{ title: accents }] }] },
    { attachments: [{ image_url: '/avatar/ben', description: accents }] },
    { attachments: [{ description: `a${'\n'.repeat(100_000)}b` }] },
    { t: 'discussion-created', drid: 'none', msg: accents },
    { reactions: { ':smile:': { usernames: [accents] } } },
    { urls: [{ url: 'https://a.example', meta: { ogTitle: accents, description: accents } }] },
    { attachments: quotes(2) },
    { attachments: [endless] },
    { attachments: [{ fields: many(500, { title: 'a', value: marks }) }] },
    { urls: many(500, { url: 'https://a.example', parsedUrl: {}, meta: { oembedHtml: '<b>a</b> '.repeat(2000) } }) },
    { blocks: many(20_000, { type: 'section', text: { type: 'plain_text', text: 'a' } }) },
    { msg: 'ب'.repeat(100_000) },
    { attachments: many(100, { pretext: 'ب'.repeat(5000) }) },
    { urls: many(100, { url: 'https://a.example', parsedUrl: {}, meta: { oembedHtml: 'ب'.repeat(19_000) } }) },
  ]
  for (const [index, fields] of hostile.entries()) {
    const _id = `hostile-${index}`
    // The fields come last, so that a case can replace the empty text. Waiting for each row before
    // sending the next has them drawn one by one; being in the page is enough, whatever size the
    // row has.
    server.data.messages.insert({ _id, rid: 'id-general', msg: '', u, ts: new Date(), ...fields })
    await ann.locator(`.shown [id="${_id}"]`).waitFor({ state: 'attached' })
  }
  await ann.locator('.shown .reactions button').first().hover()
  await ann.getByRole('tooltip').waitFor()
  server.data.rooms.update('id-general', { $set: { description: accents } })
  await ann.getByRole('button', { name: 'Room Info' }).click()
  await ann.locator('.shown .room-info').waitFor()
  // Many neighbours of any kind, as in a long list: no style may have each of them look at all others.
  const restyling = await ann.evaluate(() => {
    const crowd = document.body.appendChild(document.createElement('div'))
    for (let count = 0; count < 50_000; count++) crowd.append(document.createElement('i'))
    const began = performance.now()
    // Asking for the box forces style and layout at once, so the time includes both. Comparing
    // each of 50,000 elements with all others would take 2.5 billion steps.
    crowd.getBoundingClientRect()
    return performance.now() - began
  })
  expect(restyling).toBeLessThan(5000)
  expect(await ann.locator('body').getAttribute('data-stalled')).toBeNull()
  // After this, the messages come from the room's history instead of arriving one by one.
  await ann.reload()
  await ann.locator(`.shown [id="hostile-${hostile.length - 1}"]`).waitFor()
})

test("a link's player can't take the keys of whoever is writing", async () => {
  const { open, server } = await startJourney()
  const ann = await open('ann', '/channel/general')
  const player = 'https://player.example/'
  // `take` is undeclared and so global, where the test can call it. With a hash in the address it
  // runs every 5 ms, otherwise once after half a second.
  const script = `take = () => { focus(); document.querySelector('input').focus() }
    location.hash ? setInterval(take, 5) : setTimeout(take, 500)`
  const body = `<input onfocus="document.body.append('taken')"><script>${script}</script>`
  await ann.route(player, (route) => route.fulfill({ contentType: 'text/html', body }))
  await box(ann).click()
  const post = (src: string) => {
    const urls = [
      { url: src, parsedUrl: { host: 'player.example' }, meta: { oembedHtml: `<iframe src="${src}"></iframe>` } },
    ]
    server.data.messages.insert({ rid: 'id-general', msg: '', u, ts: new Date(), urls })
  }
  post(player)
  // Proves that the frame did get the focus. Without this wait, the next check could pass before
  // anything had happened.
  await ann.frameLocator('.shown iframe').getByText('taken').waitFor()
  const isWriting = () => box(ann).evaluate((element) => element === document.activeElement)
  await expect.poll(isWriting).toBe(true)
  const takeAgain = async () => {
    await ann.frame({ url: player })!.evaluate('take()')
    await expect.poll(isWriting).toBe(true)
  }
  // Her pointer only rests there.
  await ann.locator('.shown iframe').hover()
  await ann.keyboard.type('As @be')
  await takeAgain()
  // Her Tab completes a name.
  await ann.getByRole('option', { name: 'ben' }).waitFor()
  await ann.keyboard.press('Tab')
  await takeAgain()
  await ann.keyboard.type('said')
  // The space before "said" comes from the completion. Any key that had gone to the frame would be
  // missing here.
  expect(await box(ann).inputValue()).toBe('As @ben said')
  // One that never gives up is closed, also if it has begun before anybody wrote.
  const persistent = ann.locator('.shown iframe[src$="#again"]')
  await box(ann).blur()
  post(`${player}#again`)
  // Waits for five focus events in the frame, all before she begins to write.
  await ann.frameLocator('.shown iframe[src$="#again"]').getByText('taken'.repeat(5)).waitFor()
  await box(ann).focus()
  await persistent.waitFor({ state: 'detached', timeout: 5000 })
  await ann.keyboard.type(', no')
  expect(await box(ann).inputValue()).toBe('As @ben said, no')
})

test('a topic and a last message stay on their one line, whatever they hold', async () => {
  const { open, server } = await startJourney()
  server.data.setSetting('Accounts_Default_User_Preferences_sidebarViewMode', 'extended')
  const ann = await open('ann', '/channel/general')
  const topic = ann.locator('.shown .pn-header__topic')
  const last = ann.locator('.sidebar-item--active .sidebar-item__words')
  const show = async (msg: string) => {
    const lastMessage = { _id: 'last', rid: 'id-general', msg: `${msg} end`, u, ts: new Date() }
    server.data.rooms.update('id-general', { $set: { topic: `${msg} end`, lastMessage } })
  }
  // Each text comes with what the sidebar must contain: nothing of the picture, the last line of
  // the code block, the formula as it was typed.
  for (const [text, shown] of [
    ['plain', 'plain end'],
    ['![x](https://127.0.0.1:1/a.png)', 'end'],
    ['```\nlet a\nlet b\n```', 'let b end'],
    [String.raw`\[\frac{a}{b}\]`, String.raw`\frac{a}{b} end`],
  ]) {
    await show(text)
    // Waiting for the words first makes sure that the new text is measured, not the one before it.
    await expect.poll(() => last.innerText()).toContain(shown)
    const heights = await Promise.all([topic, last].map(async (line) => (await line.boundingBox())!.height))
    expect(heights, text).toEqual([16, 16])
  }
})
