/*
 * Boots the client in two phases: synchronous registration first, then start(), which runs the
 * foundation, the login taken from the address and the shell, in that order. Without public config
 * text start() runs at once; otherwise it waits for the vylo module and runs only if
 * registerVylo() returns a truthy value.
 */
import { registerAnalytics } from './admin/analytics/register'
import { registerSetupWizard } from './admin/wizard/register'
import { registerFoundation, startFoundation } from './foundation/register'
import { retry } from './platform/retry'
import { takeAddressLogin } from './shell/login/addressLogin'
import { registerShell, startShell } from './shell/register'
import { registerSignIn } from './sign-in/register'

// Nothing may read the address before this.
const logInFromAddress = takeAddressLogin()

// The organisation layer loads only where the deployment has configured it.
const hasVylo = Boolean(document.getElementById('public-config')?.textContent?.trim())

const loadChat = async () => {
  const [{ registerChat }, vylo] = await Promise.all([import('./chat'), hasVylo && import('./vylo/inChat')])
  // Both modules load in parallel, but nothing registers until this function is called, chat
  // always before vylo.
  return () => {
    registerChat()
    if (vylo) vylo.registerVyloInChat()
  }
}

const start = () => {
  startFoundation()
  logInFromAddress()
  startShell()
}

registerFoundation()
registerShell(loadChat, async () => (await import('./afterRoom')).registerAfterRoom)
registerSignIn()
registerSetupWizard()
registerAnalytics()

if (!hasVylo) start()
else {
  retry(() => import('./vylo/register')).then((vylo) => {
    if (vylo.registerVylo()) start()
  })
}
