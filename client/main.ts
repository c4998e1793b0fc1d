import { registerFoundation, startFoundation } from './foundation/register'
import { takeAddressLogin } from './shell/login/addressLogin'
import { registerShell, startShell } from './shell/register'
import { registerSignIn } from './sign-in/register'

// Nothing may read the address before this.
const logInFromAddress = takeAddressLogin()

registerFoundation()
registerShell(async () => (await import('./chat')).registerChat)
registerSignIn()

startFoundation()
logInFromAddress()
startShell()
