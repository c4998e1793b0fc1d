/*
 * Draws the two pages that a browser meets when an outside application asks for access: the
 * consent page and the error page. The consent page shows a sign-in prompt until the user's own
 * record has a username, and then the consent form. That form is posted by the browser itself and
 * not through the REST client, so the server's answer replaces the page. If the user's record
 * already lists the client, the form is submitted without a click.
 */
import { Show } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { accounts } from '../../platform/accounts'
import { autorun, computed, nonreactive, ReactiveVar, session } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { router } from '../../platform/router'
import { template, whenDrawn } from '../../platform/templates'
import { mayLogOut } from '../../shell/login/logOut'
import { Avatar } from '../../shell/look/Avatar'
import { Page, PageContent } from '../../shell/pages/Page'
import './oauth.css'

const Consent = (props: { username: string; clientId: string }) => {
  let form!: HTMLFormElement
  // Stays empty until the lookup answers, and also when the client is unknown or the lookup fails.
  const name = new ReactiveVar('')
  const lookUp = latest((clientId: string) => APIClient.v1.get('oauth-apps.get', { clientId }))
  autorun(() => {
    // Read outside `nonreactive`, so that the client id is what reruns this block, and nothing
    // that the request reads while starting does.
    const { clientId } = props
    // Clears the former name first, so that a new client id is never shown under the old
    // application's name while its lookup is under way.
    name.set('')
    // An unknown client is for the server to refuse, when the form is posted.
    nonreactive(() => lookUp.run(clientId)).then(({ oauthApp }) => name.set(oauthApp?.name ?? ''), console.warn)
  })

  // The copy of the user's record that the browser keeps lacks the list, so the answer may come late.
  const authorizedBefore = computed(() => ownUser()?.oauth?.authorizedClients?.includes(props.clientId))
  // The list of authorized clients may arrive after the user has pressed the button. The flag then
  // keeps the block below from submitting the form a second time.
  let posted = false
  // `form` is assigned only when the markup below is created, so the submission waits until the
  // page is drawn. A scripted `form.submit()` fires no submit event, so it doesn't pass through
  // `onSubmit` and leaves `posted` as it is.
  autorun(() => {
    if (authorizedBefore()) whenDrawn(() => posted || form.submit())
  })

  return (
    <>
      <div class="oauth-panel__user">
        <Avatar username={props.username} />
        <div>
          <p class="pn-row__note">{t('You_are_logged_in_as')}</p>
          <h2>{props.username}</h2>
        </div>
      </div>
      <div>
        <p>
          <strong>
            <bdi>{name.get()}</bdi>
          </strong>{' '}
          {t('will_be_able_to')}
        </p>
        <ul>
          <li>Post Messages</li>
          <li>Create Channels</li>
          <li>Change Channel Topic</li>
        </ul>
      </div>
      {/* Without an action it goes to the page's own address, so that the client's `state` travels with it. */}
      <form
        ref={form}
        method="post"
        class="pn-button-group"
        onSubmit={() => {
          posted = true
        }}
      >
        <input type="hidden" name="allow" value="yes" />
        <input type="hidden" name="token" value={accounts.stored()?.token ?? ''} />
        <input type="hidden" name="client_id" value={props.clientId} />
        <input type="hidden" name="redirect_uri" value={router.query('redirect_uri') ?? ''} />
        <input type="hidden" name="response_type" value="code" />
        <button
          type="button"
          id="logout-oauth"
          class="pn-button pn-button--danger"
          onClick={async () => (await mayLogOut()) && accounts.logout()}
        >
          {t('Logout')}
        </button>
        <button type="button" id="cancel-oauth" class="pn-button" onClick={() => window.close()}>
          {t('Cancel')}
        </button>
        <button type="submit" class="pn-button pn-button--primary">
          {t('Authorize')}
        </button>
      </form>
    </>
  )
}

/**
 * Doesn't sign in by itself: it only sets a session flag. The prompt gives way to the consent form
 * once `ownUser()` has a username.
 */
const SignInPrompt = () => (
  <>
    <p>{t('Sign_in_to_authorize_the_application')}</p>
    <button type="button" class="pn-button pn-button--primary" onClick={() => session.set('forceLogin', true)}>
      {t('Login')}
    </button>
  </>
)

/** Asks the user whether an outside application may act for them. */
const Authorize = template('authorize', {
  // With `keyed`, another username builds a new `Consent`, so `posted` and the hidden token field
  // start afresh for that account. A missing `client_id` in the address becomes an empty string.
  view: () => (
    <Page title={t('OAuth_Application')}>
      <PageContent>
        <div class="pn-card oauth-panel">
          <Show when={ownUser()?.username} keyed fallback={<SignInPrompt />}>
            {(username) => <Consent username={username} clientId={router.query('client_id') ?? ''} />}
          </Show>
        </div>
      </PageContent>
    </Page>
  ),
})

/**
 * From the error code in the page's data to the text shown. A code that isn't listed leaves the
 * card empty, since `Show` has no fallback.
 */
const errors = new Map([
  ['404', 'Invalid OAuth client'],
  ['invalid_redirect_uri', 'Redirect URL does not match'],
])

const OAuthError = template('oauth404', {
  view: (_, data: { error: string }) => (
    <Page title={t('OAuth_Application')}>
      <PageContent>
        <div class="pn-card oauth-panel">
          <Show when={errors.get(data.error)}>{(text) => <h2>{text()}</h2>}</Show>
        </div>
      </PageContent>
    </Page>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    authorize: typeof Authorize
    oauth404: typeof OAuthError
  }
}
