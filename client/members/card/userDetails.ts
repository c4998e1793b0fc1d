/*
 * Fetches a user for the card and turns parts of the record into texts and rows that `Details` can
 * show. `fetchUser` also serves the saving of a user, which needs the current record. The other
 * functions send nothing: they work on the record, a setting and the table `services`.
 */
import type { UserRecord } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { APIClient } from '../../foundation/network/rest'
import { settings } from '../../foundation/settings'
import { templateVarHandler } from '../../foundation/templateVarHandler'
import { safeAddress } from '../../platform/markup'
import { checkUser } from '../checkUser'
import { offsetText } from '../offsetText'

export const fetchUser = async (query: { userId?: string; username?: string }) => {
  const user = checkUser((await APIClient.v1.get('users.info', query)).user)
  // Callers get a checked user or a rejection, so they needn't handle a missing one.
  if (!user) throw new Error('error-invalid-user')
  return user
}

/** The time on a user's own clock. */
export const localTime = (now: Date, utcOffset: number) => {
  // Once shifted by the offset, the UTC getters read the wall clock there: 22:30 UTC with an
  // offset of 5.5 gives 4:00.
  const there = new Date(now.getTime() + utcOffset * 3_600_000)
  // On a day without a clock change here, which could skip that hour.
  const time = new Date(2000, 0, 1, there.getUTCHours(), there.getUTCMinutes())
  return `${DateFormat.formatTime(time)} ${offsetText(utcOffset)}`
}

const shownFields = (): unknown[] => {
  try {
    // The setting is JSON text for one object or an array of them; `flat` makes a list of either.
    // Text that can't be parsed gives no rows instead of breaking the card.
    return [JSON.parse(settings.get('Accounts_CustomFieldsToShowInUserInfo') ?? '')].flat()
  } catch {
    return []
  }
}

/** Each entry of the setting maps labels to fields; the last one that has a value makes its row. */
export const customFieldRows = ({ customFields = {} }: UserRecord) =>
  shownFields().flatMap((entry) =>
    Object.entries(entry instanceof Object ? entry : {})
      .map(([label, reference]) => ({
        label,
        value: String(templateVarHandler(String(reference), customFields) || ''),
      }))
      .filter(({ value }) => value)
      .slice(-1),
  )

type Account = Record<string, string | undefined>

/**
 * Encoding keeps the name within one path segment: `a/b` becomes `a%2Fb`.
 */
const onSite = (site: string, name = '') => `https://${site}/${encodeURIComponent(name)}`

/**
 * The keys are those of `user.services`, and their order here is the order of the rows. For
 * LinkedIn the text is what follows the last `/in/` of the address, or the whole address if it has
 * no such part.
 */
const services: Record<string, [label: string, describe: (account: Account) => { text?: string; link?: string }]> = {
  facebook: ['Facebook', ({ name, link }) => ({ text: name, link })],
  github: ['GitHub', ({ username }) => ({ text: username, link: onSite('github.com', username) })],
  gitlab: ['GitLab', ({ username }) => ({ text: username })],
  google: ['Google', ({ name, id }) => ({ text: name, link: onSite('profiles.google.com', id) })],
  linkedin: ['LinkedIn', ({ publicProfileUrl: link }) => ({ text: link?.split('/in/').at(-1), link })],
  developer: ['Developer', ({ username }) => ({ text: username })],
  twitter: ['Twitter', ({ screenName }) => ({ text: screenName, link: onSite('twitter.com', screenName) })],
  wordpress: ['WordPress', ({ user_login }) => ({ text: user_login })],
}

/**
 * Goes through the table and not through the user's own services, so a service that the table
 * lacks gets no row.
 */
export const linkedAccounts = (user: UserRecord) =>
  Object.entries(services).flatMap(([service, [label, describe]]) => {
    const account = (user.services as Record<string, Account | undefined> | undefined)?.[service]
    if (!account?.id) return []
    const { text, link } = describe(account)
    // Some links come straight from the account data, so each passes `safeAddress`; where none is
    // left, `Details` shows the bare text.
    return [{ label, text, link: safeAddress(link) }]
  })
