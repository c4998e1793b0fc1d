/*
 * Derives what the screens show of an app from its status and versions. The two entry builders
 * merge an installed app with its marketplace offer, and the two props functions turn such an
 * entry into a button and a status label.
 */
import lt from 'semver/functions/lt'
import valid from 'semver/functions/valid'
import { AppStatus, isEnabledStatus } from '../protocol'
import type { App, AppEntry } from '../records'

/**
 * Typed as unknown so that includes accepts any string, or undefined, which is not a failure.
 */
const failures: unknown[] = [
  AppStatus.COMPILER_ERROR_DISABLED,
  AppStatus.ERROR_DISABLED,
  AppStatus.INVALID_SETTINGS_DISABLED,
]

export const isFailureStatus = (status?: string) => failures.includes(status)

export const appButtonProps = ({ installed, version, marketplaceVersion = '' }: AppEntry) => {
  if (!installed) return { action: 'install', icon: 'circled-arrow-down', label: 'Install' } as const
  // Both versions are checked first because lt throws on an invalid one. Comparison is by number,
  // so 1.9.0 is older than 1.10.0. Without an offer the empty default is invalid, and no button
  // results.
  const isOutdated = valid(version) && valid(marketplaceVersion) && lt(version, marketplaceVersion)
  return isOutdated ? ({ action: 'update', icon: 'reload', label: 'Update' } as const) : undefined
}

export const appStatusSpanProps = ({ installed, status }: AppEntry) => {
  if (!installed) return undefined
  if (isEnabledStatus(status)) return { type: undefined, icon: 'checkmark-circled', label: 'Enabled' } as const
  // A disabled app that did not fail gets a mere warning; an installed app without a status ends
  // up here too, unless isEnabledStatus accepts it.
  if (!isFailureStatus(status)) return { type: 'warning', icon: 'warning', label: 'Disabled' } as const
  const label = status === AppStatus.INVALID_SETTINGS_DISABLED ? 'Config Needed' : 'Failed'
  return { type: 'failed', icon: 'warning', label } as const
}

/** An installed app, with what the marketplace knows of it. */
export const installedEntry = (app: App, offer?: App): AppEntry => ({
  ...app,
  installed: true,
  ...(offer && { categories: offer.categories, bundledIn: offer.bundledIn, marketplaceVersion: offer.version }),
})

/** An offer of the marketplace, with the state of the installed app if there is one. */
export const offeredEntry = (offer: App, app?: App): AppEntry => ({
  ...offer,
  installed: app !== undefined,
  status: app?.status,
  version: app?.version ?? offer.version,
  marketplaceVersion: offer.version,
})
