import type { Interaction } from '../../../client/apps/blocks/model'
import type { App, AppApi, AppLanguages, AppSetting } from '../../../client/apps/records'
import type { SlashCommand } from '../../chat/commands'
import type { HttpRequest } from '../../core/request'
import type { Server } from '../../core/server'

/** What the stand-in has in place of an app's code. */
export interface Package {
  info: App
  settings?: AppSetting[]
  /** The id of a setting without which the app can't be enabled. */
  needs?: string
  languages?: AppLanguages
  apis?: AppApi[]
  commands?: (server: Server) => Record<string, SlashCommand>
  interact?: (server: Server, request: HttpRequest) => Interaction | undefined
}

export const svgAddress = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`

export const letterIcon = (letter: string, colour: string) =>
  svgAddress(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><rect width="64" height="64" fill="${colour}"/>` +
      `<text x="32" y="44" font-family="sans-serif" font-size="34" fill="#fff" text-anchor="middle">${letter}</text></svg>`,
  )

export const officeBundle = { bundleId: 'office', bundleName: 'Office essentials' }
