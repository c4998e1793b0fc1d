// Apps and the marketplace describe themselves. A bad field or record must cost only itself, not the page.
import { type Check, listOf, passing, record, title, whole, wholeText } from '../../foundation/data/checks'
import type { App, AppApi, AppLog, AppSetting } from '../records'

const app = record<App>(
  [
    [title, 'name', 'version', 'status'],
    [wholeText, 'id', 'summary', 'description', 'iconFileData', 'iconFileContent'],
    [record([[title, 'name', 'homepage', 'support']]), 'author'],
    [listOf(title), 'categories'],
    [listOf(record([[title, 'bundleId', 'bundleName']], ['bundleId'])), 'bundledIn'],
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
const key: Check = (value) => (wholeText(value) === undefined ? undefined : value)

const choice = record(
  [
    [key, 'key'],
    [title, 'i18nLabel'],
  ],
  ['key'],
)

export const checkSetting = record<AppSetting>(
  [
    [title, 'type', 'label', 'i18nLabel', 'i18nPlaceholder'],
    [wholeText, 'id', 'i18nDescription', 'i18nAlert'],
    [whole, 'value', 'packageValue'],
    [listOf(choice), 'values'],
  ],
  ['id'],
)

export const checkApi = record<AppApi>(
  [
    [wholeText, 'path', 'computedPath'],
    [listOf(title), 'methods'],
    [whole, 'examples'],
  ],
  ['methods', 'computedPath'],
)

const logEntry = record<AppLog['entries'][number]>([
  [title, 'severity', 'timestamp', 'caller'],
  [whole, 'args'],
])

export const checkLog = record<AppLog>([
  [title, '_createdAt', 'method', 'totalTime', 'instanceId'],
  [listOf(logEntry), 'entries'],
])

/** The records that pass, of a list or of an object that holds them by id. */
export const allOf =
  <T>(check: Check<T>) =>
  (records: unknown) =>
    passing(check, Object.values(records ?? []))
