import { t } from '../foundation/language/texts'
import { accounts, passwordLogin } from '../platform/accounts'
import type { RealtimeError } from '../platform/realtime'
import { modal } from '../shell/overlays/modal'
import { toast } from '../shell/overlays/toasts'

type User = Parameters<typeof passwordLogin>[0]

/** The dialog that asks for a code from the app. */
export const codeQuestion = () =>
  ({
    type: 'input',
    title: t('Two-factor_authentication'),
    text: t('Open_your_authentication_app_and_enter_the_code'),
    inputAutocomplete: 'one-time-code',
    confirmButtonText: t('Verify'),
    showCancelButton: true,
  }) as const

/** Gives nothing when the person closes the dialog, whichever way. */
const askForCode = () =>
  new Promise<string | undefined>((resolve) => {
    const answer = (code: string) => {
      resolve(code)
      modal.close()
    }
    modal.open({ ...codeQuestion(), closeOnConfirm: false, onClosed: () => resolve(undefined) }, answer)
  })

/** From now on, whoever logs in with a password is asked for a code where their account needs one. */
export const registerTwoFactorLogin = () => {
  const { loginWithPassword } = accounts.loginFunctions

  const loginWithPasswordAndTOTP = async (user: User, password: string, code: string) =>
    accounts.login({ totp: { login: await passwordLogin(user, password), code } })

  accounts.loginFunctions.loginWithPasswordAndTOTP = loginWithPasswordAndTOTP

  /** Without a code, or with a wrong one, nobody is logged in, and yet nothing has failed that is still to be told. */
  accounts.loginFunctions.loginWithPassword = async (user: User, password: string) => {
    try {
      await loginWithPassword(user, password)
    } catch (error) {
      if ((error as RealtimeError).error !== 'totp-required') throw error
      const code = await askForCode()
      if (code === undefined) return
      try {
        await loginWithPasswordAndTOTP(user, password, code)
      } catch (error) {
        if ((error as RealtimeError).error !== 'totp-invalid') throw error
        toast.error(t('Invalid_two_factor_code'))
      }
    }
  }
}
