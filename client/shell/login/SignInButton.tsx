import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { session } from '../../platform/reactivity'

/** Leads whoever reads without a login to the sign-in page, and from there back to the page he is on. */
export const SignInButton = () => (
  <Show when={!accounts.userId()}>
    <button
      type="button"
      class="pn-button pn-button--primary js-register"
      onClick={() => session.set('forceLogin', true)}
    >
      {t('Sign_in_to_start_talking')}
    </button>
  </Show>
)
