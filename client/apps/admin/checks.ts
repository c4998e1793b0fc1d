// Apps and the marketplace describe themselves. A bad field or record must cost only itself, not the page.
import { type Check, listOf, passing, record, text } from '../../foundation/data/checks'
import type { App, AppApi, AppLog, AppSetting } from '../records'

const app = record<App>(
  [
    [text, 'id name version status summary description iconFileData iconFileContent'],
    [record([[text, 'name homepage support']]), 'author'],
    [listOf(text), 'categories'],
    [listOf(record([[text, 'bundleId bundleName']], ['bundleId'])), 'bundledIn'],
  ],
  ['id'],
)

export const checkApp: Check<App> = (value) => {
  const checked = app(value)
  return checked && { ...checked, name: checked.name || checked.id }
}

/** An entry of the marketplace holds the app's newest version. */
export const checkOffer: Check<App> = (entry) => checkApp((entry as { latest?: unknown } | null)?.latest)

/** An app gets its settings back as it described them, so a number stays one. */
const key: Check = (value) => (text(value) === undefined ? undefined : value)

const choice = record(
  [
    [key, 'key'],
    [text, 'i18nLabel'],
  ],
  ['key'],
)

export const checkSetting = record<AppSetting>(
  [
    [text, 'id type label i18nLabel i18nDescription i18nPlaceholder i18nAlert'],
    [listOf(choice), 'values'],
  ],
  ['id'],
)

export const checkApi = record<AppApi>(
  [
    [text, 'path computedPath'],
    [listOf(text), 'methods'],
  ],
  ['methods', 'computedPath'],
)

export const checkLog = record<AppLog>([
  [text, '_createdAt method totalTime instanceId'],
  [listOf(record([[text, 'severity timestamp caller']])), 'entries'],
])

/** The records that pass, of a list or of an object that holds them by id. */
export const allOf =
  <T>(check: Check<T>) =>
  (records: unknown) =>
    passing(check, Object.values(records ?? []))
