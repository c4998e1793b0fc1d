/** An installed app, or a version that the marketplace offers. */
export interface App {
  id: string
  name: string
  version: string
  status?: string
  author?: { name?: string; homepage?: string; support?: string }
  summary?: string
  description?: string
  /** A PNG in Base64. */
  iconFileData?: string
  /** An address, used where there is no `iconFileData`. */
  iconFileContent?: string
  categories?: string[]
  bundledIn?: Bundle[]
}

/** An app as the screens show it: what is installed, joined with what is offered. */
export interface AppEntry extends App {
  installed: boolean
  marketplaceVersion?: string
}

export interface Bundle {
  bundleId: string
  bundleName: string
}

/** Texts by key, by language. */
export type AppLanguages = Record<string, Record<string, string>>

export interface AppSetting {
  id: string
  type: string
  value?: unknown
  /** The app's default. */
  packageValue?: unknown
  i18nLabel: string
  i18nDescription?: string
  i18nPlaceholder?: string
  i18nAlert?: string
  multiline?: boolean
  values?: { key: string | number; i18nLabel: string }[]
  /** The title of a code editor. */
  label?: string
}

export interface ApiExample {
  params?: Record<string, unknown>
  query?: Record<string, unknown>
  headers?: Record<string, unknown>
  content?: unknown
}

/** An endpoint that an app adds to the server. */
export interface AppApi {
  methods: string[]
  path: string
  computedPath: string
  examples?: Record<string, ApiExample>
}

/** One run of one of an app's methods. */
export interface AppLog {
  _createdAt: string
  method: string
  totalTime: number
  instanceId?: string
  entries: { severity: string; timestamp: string; caller: string; args?: unknown }[]
}
