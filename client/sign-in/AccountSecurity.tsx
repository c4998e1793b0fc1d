/*
 * Draws the page on which users turn two-factor login on and off and renew their backup codes.
 * Turning it on takes two steps: the server hands out a secret, which is shown as a QR code, and
 * then the form sends a code made from it. Only an accepted code ends the registration and shows
 * the backup codes. Requests that carry a code share one helper, which reports failures itself, so
 * its callers just stop when they get nothing back. Whether two-factor login is on is read from
 * the user's record and not from these answers, so the view follows that record.
 */
import { Match, Show, Switch } from 'solid-js'
import { ownUser } from '../foundation/data/collections'
import { t } from '../foundation/language/texts'
import { settings } from '../foundation/settings'
import { escapeHTML } from '../platform/markup'
import type { MethodArgs } from '../platform/methods'
import { autorun, ReactiveVar } from '../platform/reactivity'
import { isPassing, type RealtimeError, realtime } from '../platform/realtime'
import { latest, oneAtATime } from '../platform/requests'
import { template } from '../platform/templates'
import { handleError } from '../shell/errors'
import { createForm } from '../shell/forms/createForm'
import { Form } from '../shell/forms/Form'
import { FormSection } from '../shell/forms/FormSection'
import { SubmitButton } from '../shell/forms/SubmitButton'
import { TextField } from '../shell/forms/TextField'
import { gate } from '../shell/gate'
import { askToLogOut } from '../shell/login/logOut'
import { type Modal, modal } from '../shell/overlays/modal'
import { toast } from '../shell/overlays/toasts'
import { Page, PageContent } from '../shell/pages/Page'
import { Notice } from '../shell/widgets/Notice'
import type { BackupCodes } from './names'
import './accountSecurity.css'
import { codeQuestion, plainCode } from './twoFactorLogin'

/** Calls a method with a two-factor code, and returns its result if the code is valid. */
const withCode = async <Name extends '2fa:disable' | '2fa:regenerateCodes' | '2fa:validateTempToken'>(
  method: Name,
  ...code: MethodArgs<Name>
) => {
  // There are two ways to fail: the server answers with something falsy, or it throws. Both end in
  // a message and a falsy result, so callers need no error handling of their own.
  try {
    // Every code goes through plainCode before it is sent. The cast restores the argument types,
    // which map turns into a plain array.
    const answer = await realtime.call(method, ...((code as string[]).map(plainCode) as typeof code))
    if (!answer) toast.error(t('Invalid_two_factor_code'))
    return answer
  } catch (error) {
    // While registering, a refusal by the server is reported as a wrong code. Passing errors and
    // "login-ended" say nothing about the code, so they go to handleError, as do all errors of the
    // other two methods.
    const isRefusal = !isPassing(error) && (error as RealtimeError).error !== 'login-ended'
    if (method === '2fa:validateTempToken' && isRefusal) toast.error(t('Invalid_two_factor_code'))
    else handleError(error)
  }
}

const drawQRCode = async (text: string) => {
  // Loaded on demand, so the encoder is fetched only once somebody registers.
  const { default: encodeQR } = await import('qr')
  // The SVG text has to be encoded, because a character such as "#" would otherwise cut the data
  // URL short.
  return `data:image/svg+xml,${encodeURIComponent(encodeQR(text, 'svg'))}`
}

/** Four codes to a line. */
const showBackupCodes = ({ codes }: BackupCodes) => {
  // Breaks follow the fourth and the eighth code, so twelve codes give three lines of four. Each
  // code is escaped because the dialog below takes its text as HTML.
  const lines = codes.map((code, index) => escapeHTML(code) + (index === 3 || index === 7 ? '\n' : ' ')).join('')
  modal.push({
    title: t('Backup_codes'),
    text: t('Make_sure_you_have_a_copy_of_your_codes', { codes: `<code class="backup-codes">${lines}</code>` }),
    html: true,
    confirmButtonText: t('Ok'),
  })
}

const AccountSecurity = template('accountSecurity', {
  setup: () => {
    // Holds the secret and its image from the server's answer until a code is accepted. While it
    // is undefined and two-factor login is off, the view offers the button that starts a
    // registration.
    const registration = new ReactiveVar<{ secret: string; image: string } | undefined>(undefined)
    // Zero hides the line about the remaining codes, both before the count has arrived and when
    // none are left.
    const codesRemaining = new ReactiveVar(0)
    const enabled = () => ownUser()?.services?.totp?.enabled === true

    // Used for first and for renewed codes alike. The answer holds all the codes, so their number
    // is known without asking the server again.
    const show = (answer: BackupCodes) => {
      codesRemaining.set(answer.codes.length)
      showBackupCodes(answer)
    }

    const count = latest(() => realtime.call('2fa:checkCodesRemaining'))
    // Runs again when the user's record changes, so the count is also fetched right after
    // two-factor login has been turned on. A failure is only logged and leaves the number as it
    // was.
    autorun(() => {
      if (enabled()) count.run().then(({ remaining }) => codesRemaining.set(remaining), console.warn)
    })

    const register = oneAtATime(async () => {
      try {
        const { secret, url } = await realtime.call('2fa:enable')
        // The variable is set only after the image has been drawn, so the secret and the QR code
        // appear together. If drawing fails, no registration is shown and the error is reported.
        registration.set({ secret, image: await drawQRCode(url) })
      } catch (error) {
        handleError(error)
      }
    })

    const form = createForm({
      id: 'security',
      load: () => ({ testCode: '' }),
      save: async ({ testCode }) => {
        const answer = await withCode('2fa:validateTempToken', testCode)
        // The user has already been told. The registration stays, so another code can be tried
        // with the same QR code.
        if (!answer) return false
        // Without this, the old secret and QR code would come back as soon as two-factor login is
        // turned off again on this page.
        registration.set(undefined)
        show(answer)
        toast.success(t('Two-factor_authentication_enabled'))
      },
      // The code has served its purpose, so the field is emptied and that counts as the saved
      // state. The return type is written out because the function refers to the form whose type
      // is just being inferred.
      onSaved: (): void => form.markSaved({ testCode: '' }),
    })

    return {
      /** The rest of the client is closed until the user has set it up. */
      isRequired: () => gate() === 'twoFactor',
      enabled,
      // Handed out as functions, so that the view reads the variables while it draws and follows
      // their changes.
      registration: () => registration.get(),
      codesRemaining: () => codesRemaining.get(),
      form,
      busy: register.running,
      // The wrapper keeps the click event from being passed on as an argument.
      register: () => register.run(),
      disable: () =>
        modal.open(codeQuestion(), async (code: string) => {
          // The dialog isn't told to stay open here, unlike the one for new codes, so another
          // attempt starts from the button.
          if (await withCode('2fa:disable', code)) toast.success(t('Two-factor_authentication_disabled'))
        }),
      /** The dialog stays open until a valid code is entered. */
      regenerate: () =>
        modal.open({ ...codeQuestion(), closeOnConfirm: false }, async function (this: Modal, code: string) {
          // This is a plain function because it gets the dialog as its "this", which an arrow
          // function would ignore. A wrong code returns early and leaves the question open; a
          // valid one closes it before the new codes are shown.
          const answer = await withCode('2fa:regenerateCodes', code)
          if (!answer) return
          this.close()
          show(answer)
        }),
    }
  },

  // The first Match that holds wins: an enabled account gets the button to disable it even if a
  // registration is still held. With neither, the fallback offers to start one. Logging out is
  // offered here only while setting up is required, since the rest of the client is closed then.
  view: (page) => (
    <Page
      title={t('Security')}
      actions={
        <Show when={page.isRequired()}>
          <button type="button" class="pn-button" onClick={askToLogOut}>
            {t('Logout')}
          </button>
        </Show>
      }
    >
      <PageContent>
        <Form form={page.form} autocomplete="off">
          <Show when={page.isRequired()}>
            <Notice>{t('Two-factor_authentication_is_required')}</Notice>
          </Show>
          <Show when={settings.get('Accounts_TwoFactorAuthentication_Enabled')}>
            <FormSection title={t('Two-factor_authentication')}>
              <Switch
                fallback={
                  <>
                    <p>{t('Two-factor_authentication_is_currently_disabled')}</p>
                    <button
                      type="button"
                      class="enable-2fa pn-button pn-button--primary"
                      aria-disabled={page.busy()}
                      onClick={page.register}
                    >
                      {t('Enable_two-factor_authentication')}
                    </button>
                  </>
                }
              >
                <Match when={page.enabled()}>
                  <button type="button" class="disable-2fa pn-button pn-button--danger" onClick={page.disable}>
                    {t('Disable_two-factor_authentication')}
                  </button>
                </Match>
                <Match when={page.registration()}>
                  {(registration) => (
                    <>
                      <p>{t('Scan_QR_code')}</p>
                      <p>{t('Scan_QR_code_alternative_s', { code: registration().secret })}</p>
                      <img src={registration().image} alt="" width="200" height="200" />
                      <TextField
                        verbatim
                        label={t('Enter_authentication_code')}
                        autocomplete="one-time-code"
                        inputmode="numeric"
                        autofocus
                        {...page.form.field('testCode')}
                      />
                      <SubmitButton class="verify-code" text={t('Verify')} form={page.form} />
                    </>
                  )}
                </Match>
              </Switch>
            </FormSection>
            <Show when={page.enabled()}>
              <FormSection title={t('Backup_codes')}>
                <Show when={page.codesRemaining()}>
                  {(number) => <p>{t('You_have_n_codes_remaining', { number: number() })}</p>}
                </Show>
                <button type="button" class="regenerate-codes pn-button" onClick={page.regenerate}>
                  {t('Regenerate_codes')}
                </button>
              </FormSection>
            </Show>
          </Show>
        </Form>
      </PageContent>
    </Page>
  ),
})

/**
 * Adds the template's name and type to the shared interface, so that code which refers to it by
 * name can be type-checked.
 */
declare module '../platform/templates' {
  interface Templates {
    accountSecurity: typeof AccountSecurity
  }
}
