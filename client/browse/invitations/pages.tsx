/*
 * Serves two kinds of link: an invite to a room and a secret URL for registration. Both have their
 * token checked through checkLink, whose answer is undefined while it is awaited and then true or
 * false, and LinkPage draws a loading sign, the main page or a notice from it. For a visitor
 * without an account checkLink also sets session keys that call for a login. An invite goes
 * further: once the visitor has a username, its token is used and the router moves on to the room.
 */
import { Match, onCleanup, Switch } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { settings } from '../../foundation/settings'
import { BrimchatNotification } from '../../notifications/BrimchatNotification'
import { accounts } from '../../platform/accounts'
import { loaded } from '../../platform/loaded'
import { autorun, computed, nonreactive, session } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { router } from '../../platform/router'
import { Include, type TemplateName, template } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { toast } from '../../shell/overlays/toasts'
import { Loading } from '../../shell/widgets/Loading'
import './notice.css'

interface Link {
  hash: string
}

/** Asks whether a link's token is good, and returns the answer: undefined until it is here. */
const checkLink = (link: Link, isGood: (hash: string) => Promise<boolean>) => {
  const valid = loaded(async () => {
    const good = await isGood(link.hash)
    if (good && !accounts.userId()) {
      if (settings.get('Accounts_RegistrationForm') !== 'Disabled') session.set('loginDefaultState', 'register')
      // Also where visitors may read without an account.
      session.set('forceLogin', true)
    }
    // The session keys are set before the answer is given out, so they are in place when LinkPage
    // turns to the main page.
    return good
  })
  // Lifts the demand for a login when the page goes, or it would follow the visitor to pages that
  // can be read without one.
  onCleanup(() => session.set('forceLogin', false))
  return () => (valid.loading() ? undefined : valid.value())
}

/**
 * Waits for the settings as well as for the token, since `allowed` may rest on a setting: judged
 * too early, a good secret URL would show the notice. A token that is bad, or good but not
 * allowed, ends in the fallback.
 */
const LinkPage = (props: { valid?: boolean; allowed: boolean; notice: TemplateName }) => (
  <Switch fallback={<Include name="logoLayout" data={{ render: props.notice }} />}>
    <Match when={props.valid === undefined || !settings.cachedCollection.ready.get()}>
      <Loading class="loading-animation--page" />
    </Match>
    <Match when={props.valid && props.allowed}>
      <Include name="main" data={{ center: 'home' }} />
    </Match>
  </Switch>
)

const Notice = (props: { text: string }) => (
  <p class="pn-card link-notice" role="alert">
    <Icon name="warning" />
    {props.text}
  </p>
)

const InvalidInvite = template('invalidInvite', { view: () => <Notice text={t('Invalid_or_expired_invite_token')} /> })
const InvalidSecretURL = template('invalidSecretURL', { view: () => <Notice text={t('Invalid_secret_URL_message')} /> })

/**
 * A failed call and an answer without success both raise a toast and count as not valid. An answer
 * that succeeds with `valid` false raises none; the notice on the page says enough.
 */
const validateInvite = async (token: string) => {
  const reply = await APIClient.v1.post('validateInviteToken', { token }).catch(() => undefined)
  if (!reply?.success) toast.error(t('Failed_to_validate_invite_token'))
  return Boolean(reply?.success && reply.valid)
}

const Invite = template('invite', {
  setup: (link: Link) => {
    const valid = checkLink(link, validateInvite)
    const joining = latest((token: string) => APIClient.v1.post('useInviteToken', { token }))

    const join = async () => {
      const room = (await joining.run(link.hash).catch(() => undefined))?.room
      // A failed call, an answer without a room and a room without a name leave this falsy, and
      // end in the same toast.
      const address = room?.name && roomTypes.getRouteLink(room.t, room)
      if (address) router.go(address, {}, {}, { replace: true })
      else toast.error(t('Failed_to_activate_invite_token'))
    }

    // Someone who has just registered chooses a username first.
    const mayJoin = computed(() => Boolean(valid() && ownUser()?.username))
    // Runs again as mayJoin changes, which covers a visitor who signs in or picks a username while
    // the page is open. What join itself reads is kept out of the dependencies, so that it can't
    // cause the token to be used again.
    autorun(() => {
      if (mayJoin()) nonreactive(join)
    })

    return { valid }
  },
  view: (page) => <LinkPage valid={page.valid()} allowed notice={InvalidInvite.templateName} />,
})

/**
 * A failed call counts as a bad link. The permission for desktop notifications is asked for after
 * a good answer, not of visitors whose link leads nowhere.
 */
const validateSecretURL = async (hash: string) => {
  const valid = Boolean(await realtime.call('checkRegistrationSecretURL', hash).catch(() => false))
  if (valid) BrimchatNotification.getDesktopPermission()
  return valid
}

const SecretURL = template('secretURL', {
  setup: (link: Link) => ({
    valid: checkLink(link, validateSecretURL),
    // A good token isn't enough: under another registration setting the page shows the notice.
    allowed: () => settings.get('Accounts_RegistrationForm') === 'Secret URL',
  }),
  view: (page) => <LinkPage valid={page.valid()} allowed={page.allowed()} notice={InvalidSecretURL.templateName} />,
})

declare module '../../platform/templates' {
  interface Templates {
    invite: typeof Invite
    secretURL: typeof SecretURL
  }
}
