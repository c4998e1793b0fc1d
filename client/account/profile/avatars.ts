/*
 * Saves a chosen picture and finds out which pictures other services can offer. The suggestions
 * live in one reactive variable with three states: undefined while loading, an empty object when
 * there are none or the request failed, and otherwise the answer by service. Everything
 * createSuggestions returns reads that variable, so a reload after a login updates the page by
 * itself.
 */
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { type Settings, settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { capitalised } from '../../platform/capitalised'
import { escapeHTML } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { handleError } from '../../shell/errors'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import { toast } from '../../shell/overlays/toasts'
import type { AvatarSuggestions } from '../names'

export const reportAvatarSet = (service: string) => {
  toast.success(t('Avatar_changed_successfully'))
  callbacks.run('userAvatarSet', service)
}

/** Makes the choice the user's picture, and tells them how it went. */
export const applyAvatar = async ({ service, blob, contentType }: AvatarChoice) => {
  // Failures end in this function, so a caller may leave the promise unawaited, as saving a
  // profile does.
  try {
    const options = { repeatable: true, patient: false }
    if (service === 'initials') await realtime.apply('resetAvatar', [], options)
    else await realtime.apply('setAvatarFromService', [blob, contentType, service], options)
  } catch (error) {
    // The wait comes in milliseconds and is cut to whole seconds: 4900 is told as 4. Without a
    // wait, or with 0, the error falls through to the next cases.
    const wait = (error as { details?: { timeToReset?: number } }).details?.timeToReset
    if (wait) toast.error(t('error-too-many-requests', { seconds: Math.trunc(wait / 1000) }))
    else if (service === 'url') toast.error(t('Avatar_url_invalid_or_error'))
    else handleError(error)
    // Without this return a failed change would still be announced as a success.
    return
  }
  reportAvatarSet(service)
}

/** As it is written in the names of settings and login functions. */
const nameOf = (service: string) => capitalised(service.toLowerCase())

/** The pictures that other services have of the user. Loads them at once. */
export const createSuggestions = () => {
  const avatars = new ReactiveVar<AvatarSuggestions | undefined>(undefined)
  const request = latest(() => realtime.call('getAvatarSuggestion'))

  // Going back to undefined first makes ready() false, so the loading text returns during a
  // reload.
  const load = async () => {
    avatars.set(undefined)
    // A failed request counts as no suggestions; leaving undefined here would show the loading
    // text for good.
    avatars.set((await request.run().catch(() => undefined)) ?? {})
  }
  load()

  // The answer is keyed in lower case, so "GitHub" finds "github". An entry without a blob counts
  // as no picture, which is what lets offersLogin consider that service.
  const of = (service: string) => {
    const suggestion = avatars.get()?.[service.toLowerCase()]
    return suggestion?.blob ? suggestion : undefined
  }

  return {
    of,
    ready: () => avatars.get() !== undefined,
    services: () => Object.keys(avatars.get() ?? {}),
    /** Whether a login with the service could bring a picture. */
    offersLogin: (service: string) =>
      !of(service) && Boolean(settings.get(`Accounts_OAuth_${nameOf(service)}` as keyof Settings)),
    async logIn(service: string) {
      try {
        const loginWith = accounts.loginFunctions[`loginWith${nameOf(service)}`]
        // Thrown inside the try, so that a missing login function is reported in the same way as a
        // failed login.
        if (!loginWith) throw new Error(t('Login_service_not_configured'))
        await loginWith({})
      } catch (failure) {
        const { error, message } = failure as Error & { error?: string }
        if (error === 'github-no-public-email') return alert(t('github_no_public_email'))
        console.warn(failure)
        return toast.error(escapeHTML(message))
      }
      // Reached only after a successful login, since both ways out of the catch return.
      load()
    },
  }
}
