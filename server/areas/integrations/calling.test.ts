import { expect, onTestFinished, test, vi } from 'vitest'
import { postMessage } from '../../chat/messages'
import { connect } from '../../plainClient'
import { startServer } from '../../server'
import { calls, webhooks } from './tables'

/** Adds an outgoing webhook that listens on #general, and posts there. */
const start = async (fieldsFor: (url: string) => object) => {
  const { url, server, stop } = await startServer()
  onTestFinished(stop)
  const admin = await connect(url)
  await admin.signIn('admin')
  const { _id } = await admin.call('addOutgoingIntegration', {
    ...webhooks(server).findOne('id-echo'),
    impersonateUser: false,
    triggerWordAnywhere: false,
    retryFailedCalls: false,
    triggerWords: [],
    ...fieldsFor(url),
  })
  const post = () => postMessage(server, { rid: 'id-general', u: server.data.users.findOne('id-ann')!, msg: 'hello' })
  const steps = () =>
    calls(server)
      .find({ integrationId: _id })
      .map(({ step }) => step)
  return { server, post, steps }
}

test('a webhook calls no address beyond this machine, however it is disguised', async () => {
  const urls = ['localhost.invalid', '127.0.0.1.invalid', 'localhost@a.invalid', 'a.invalid\\@localhost', '192.0.2.1']
  const { post, steps } = await start(() => ({ urls: [...urls.map((host) => `http://${host}/`), 'file:///a'] }))
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('Not to be called'))
  onTestFinished(() => fetched.mockRestore())
  post()
  expect(steps()).toEqual(Array(6).fill('refused'))
  expect(fetched).not.toHaveBeenCalled()
})

test('a webhook follows no redirect, and its script never runs', async () => {
  const { server, post, steps } = await start((url) => ({
    urls: [`${url}/moved`],
    scriptEnabled: true,
    script: 'globalThis.scriptHasRun = true',
  }))
  server.route('POST', '/moved', () => ({ status: 307, headers: { location: '/outside/echo' }, body: '' }))
  post()
  await expect.poll(steps).toEqual(['call-failed'])
  expect(calls(server).find({ httpError: 'The answer had the status 307' })).toHaveLength(1)
  expect(globalThis).not.toHaveProperty('scriptHasRun')
})
