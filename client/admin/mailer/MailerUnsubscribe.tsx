/*
 * Unsubscribes a reader as soon as the page opens, with the id and creation date from the link.
 * One outcome holds the whole state: empty while the call runs, then either done or an error. From
 * it the view picks the loading sign, the message or a retry.
 */
import { Match, Switch } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'

/** Where the link in a bulk email leads. It needs no login. */
const MailerUnsubscribe = template('mailerUnsubscribe', {
  setup: () => {
    // Read once and without subscribing to the route. A part that the link lacks becomes an empty
    // text, and the server decides what to make of it.
    const { _id = '', createdAt = '' } = nonreactive(() => router.params())
    const outcome = new ReactiveVar<{ done?: boolean; error?: unknown }>({})
    const unsubscribe = () => {
      // Emptied first, so that a retry shows the loading sign in place of the old error.
      outcome.set({})
      realtime.call('Mailer:unsubscribe', _id, createdAt).then(
        () => outcome.set({ done: true }),
        (error) => outcome.set({ error }),
      )
    }
    unsubscribe()
    return { outcome: () => outcome.get(), unsubscribe }
  },
  view: ({ outcome, unsubscribe }) => (
    <div class="pn-card">
      <Switch fallback={<Loading />}>
        <Match when={outcome().done}>
          <p role="status">{t('You_have_successfully_unsubscribed')}</p>
        </Match>
        <Match when={outcome().error}>
          <LoadFailed error={outcome().error} onRetry={unsubscribe} />
        </Match>
      </Switch>
    </div>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    /**
     * Makes the template known by name to the type checker, as the constant itself isn't exported.
     */
    mailerUnsubscribe: typeof MailerUnsubscribe
  }
}
