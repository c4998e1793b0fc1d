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

/** Many apps show a code in groups, and some people type it so. */
export const plainCode = (code: string) => code.replace(/\s/g, '')

/** Resolves to undefined if the user dismisses the dialog. */
const askForCode = () =>
  new Promise<string | undefined>((resolve) => {
    const question = { ...codeQuestion(), closeOnConfirm: false, onClosed: () => resolve(undefined) }
    modal.open(question, function (code: string) {
      resolve(code)
      this.close()
    })
  })

/** Wraps the password login to ask for a two-factor code when the account needs one. */
export const registerTwoFactorLogin = () => {
  const { loginWithPassword } = accounts.loginFunctions

  const loginWithPasswordAndTOTP = async (user: User, password: string, code: string) =>
    accounts.login({ totp: { login: await passwordLogin(user, password), code: plainCode(code) } })

  accounts.loginFunctions.loginWithPasswordAndTOTP = loginWithPasswordAndTOTP

  /** If the code is missing or wrong, this resolves without logging in: there is no error left to show. */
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
