import { onCleanup } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { safeAddress } from '../../../platform/markup'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { latest } from '../../../platform/requests'
import { call } from '../../../shell/call'
import { showOutcome } from '../../../shell/overlays/confirmAction'
import type { FacebookAction, FacebookPage, FacebookReply } from '../records'

type Failure = Error & { error?: string; reason?: string }

/** Enabling the integration once more may settle these. */
const renewable = ['invalid-facebook-token', 'invalid-instance-url', 'integration-disabled']

const wantsSignIn = ({ success, type, url }: FacebookReply) => success === false && (type === 'OAuthException' || url)

/** The state of the Facebook integration, for one screen. */
export const createFacebookState = () => {
  const enabled = new ReactiveVar(false)
  const hasToken = new ReactiveVar(false)
  const pages = new ReactiveVar<FacebookPage[]>([])
  let windowCheck: ReturnType<typeof setInterval>
  onCleanup(() => clearInterval(windowCheck))

  /** Resolves when the window has been closed. */
  const signIn = (url = '') =>
    new Promise<void>((resolve, reject) => {
      const address = url && safeAddress(url)
      const popup = address && window.open(address, 'facebook-integration-oauth', 'width=600,height=400')
      if (!popup) return reject(new Error(t('The_sign_in_window_could_not_be_opened')))
      clearInterval(windowCheck)
      windowCheck = setInterval(() => {
        if (!popup.closed) return
        clearInterval(windowCheck)
        resolve()
      }, 300)
    })

  const request = latest((action: FacebookAction) => realtime.call('livechat:facebook', { action }))
  const signingIn = latest(signIn)

  /** Returns nothing if the user had to sign in instead. */
  const ask = async (action: FacebookAction) => {
    const reply = (await request.run(action)) ?? {}
    // Without a token it would have failed. The question for the state may have failed before, and told of none.
    if (action === 'enable') hasToken.set(true)
    if (!wantsSignIn(reply)) return reply
    await signingIn.run(reply.url)
  }

  const loadPages = async () => {
    pages.set([])
    pages.set((await ask('list-pages'))?.pages ?? [])
  }

  const renew = async () => {
    if (await ask('enable')) enabled.set(true)
    await loadPages()
  }

  /** Renews once at most, so that a token that stays invalid ends in an error. */
  const attempt = (work: () => Promise<void>) => () =>
    work()
      .catch((error: Failure) => (renewable.includes(error.error ?? '') ? renew() : Promise.reject(error)))
      .catch(({ reason, message }: Failure) =>
        showOutcome({ type: 'error', title: t('Error_loading_pages'), text: reason ?? message }),
      )

  attempt(async () => {
    const state = await ask('initialState')
    enabled.set(Boolean(state?.enabled))
    hasToken.set(Boolean(state?.hasToken))
    if (state?.enabled) await loadPages()
  })()

  const mark = (id: string, subscribed: boolean) =>
    pages.set(pages.get().map((page) => (page.id === id ? { ...page, subscribed } : page)))

  return {
    enabled: () => enabled.get(),
    hasToken: () => hasToken.get(),
    pages: () => pages.get(),
    loading: () => request.running() || signingIn.running(),
    reload: attempt(loadPages),

    enable: attempt(async () => {
      await ask('enable')
      enabled.set(true)
      await loadPages()
    }),

    async disable() {
      await call('livechat:facebook', { action: 'disable' })
      request.drop()
      enabled.set(false)
      pages.set([])
    },

    /** The switch moves at once, and back if the server doesn't follow. */
    async subscribe(page: string, on: boolean) {
      mark(page, on)
      const reply = await call('livechat:facebook', { action: on ? 'subscribe' : 'unsubscribe', page }).catch(() => {})
      if (!reply?.success) mark(page, !on)
    },
  }
}
