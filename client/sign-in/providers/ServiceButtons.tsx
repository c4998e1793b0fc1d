/*
 * Fills the slot for login services with a button for each service that is not hidden. A click
 * finds the login function by the name of the service, such as one registered by `CustomOAuth`,
 * and runs it with the client options of that service. Each button tracks its own attempt, while
 * `lastChosen` is shared by them all to decide whose failure is shown.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { type LoginService, LoginServices } from '../../foundation/users/loginServices'
import { accounts } from '../../platform/accounts'
import { capitalised } from '../../platform/capitalised'
import { session } from '../../platform/reactivity'
import { oneAtATime } from '../../platform/requests'
import { fillSlot } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { notConfigured, showFailure } from './outside'
import './serviceButtons.css'

/**
 * Spellings that capitalising the first letter cannot give: "github" would become "Github".
 */
const displayNames = new Map([
  ['github', 'GitHub'],
  ['gitlab', 'GitLab'],
  ['wordpress', 'WordPress'],
])

/** All services share one popup, so a later choice ends the earlier attempt. That is no failure to report. */
let lastChosen: string | undefined

const ServiceButton = (props: { config: LoginService }) => {
  const name = () => displayNames.get(props.config.service) ?? capitalised(props.config.service)
  const login = oneAtATime(async () => {
    // Looked up at the click, so a provider registered after the button was drawn is still found.
    const loginWith = accounts.loginFunctions[`loginWith${capitalised(props.config.service)}`]
    if (!loginWith) throw notConfigured()
    await loginWith(props.config.clientConfig ?? {})
    if (accounts.userId()) session.set('forceLogin', false)
  })
  const choose = () => {
    const { service } = props.config
    // After a click on GitHub and then GitLab, `lastChosen` is "gitlab", so the end of the GitHub
    // attempt stays silent. Another click on GitHub while its attempt is still running does not
    // change that.
    if (!login.running()) lastChosen = service
    login.run().catch((failure) => lastChosen === service && showFailure(failure))
  }
  return (
    <button
      type="button"
      class="pn-button external-login"
      data-service={props.config.service}
      title={name()}
      style={{ 'background-color': props.config.buttonColor, color: props.config.buttonLabelColor }}
      aria-busy={login.running()}
      onClick={choose}
    >
      <Icon name={login.running() ? 'loading' : 'login'} />
      <span class="pn-line">{props.config.buttonLabelText || name()}</span>
    </button>
  )
}

fillSlot('loginServices', {
  setup: () => ({
    // `$ne: false` also matches services that have no `showButton` at all, so a service is shown
    // unless it is switched off.
    services: () => LoginServices.find({ showButton: { $ne: false } }, { sort: { service: 1 } }).fetch(),
  }),
  // Buttons are keyed by `_id`, so a changed record updates its button in place and a running
  // login keeps its loading icon.
  view: ({ services }) => (
    <Show when={services().length > 0}>
      <div class="login-services">
        <Key each={services()} by="_id">
          {(config) => <ServiceButton config={config()} />}
        </Key>
      </div>
    </Show>
  ),
})
