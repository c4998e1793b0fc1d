/*
 * Lets an administrator add and remove login services of their own. Adding one only creates a
 * group of settings; an observer on the settings then derives the entry in the table of login
 * services, so that edits to the settings take effect without a further call.
 */
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import type { Server } from '../core/server'
import { privateSettings } from '../core/settings'
import { loginServices } from './externalLogins/outside'

export const permissions = {
  'add-oauth-service': ['admin'],
}

/** The settings of a service that an administrator has added. */
const settingsOf = (name: string) => {
  const id = `Accounts_OAuth_Custom-${name}`
  // Ties a field to the setting that switches the service on.
  const field = (i18nLabel: string, value = '') => ({ value, i18nLabel, enabledBy: id })
  return privateSettings('OAuth', {
    [id]: { value: false, i18nLabel: 'Enable' },
    [`${id}-url`]: field('URL'),
    [`${id}-token_path`]: field('Token_Path', '/oauth/token'),
    [`${id}-id`]: field('Client_ID'),
    [`${id}-secret`]: { ...field('Client_Secret'), type: 'password' },
  }).map((setting) => ({ ...setting, section: `Custom OAuth: ${name}` }))
}

export const register = (server: Server) => {
  const { data } = server

  const serviceSettings = (caller: Caller, name: unknown) => {
    caller.requirePermission('add-oauth-service')
    check(name, 'string')
    // Brings spellings to one form, so that "gitHUB" and "github" both mean the settings of
    // "Github".
    return settingsOf(name.charAt(0).toUpperCase() + name.slice(1).toLowerCase())
  }

  data.settings.onChange((_action, { _id }) => {
    // The name ends before -url, -id or the end of the id: "Accounts_OAuth_Custom-Github-url"
    // gives "Github". Other suffixes stay in the name, as in "Github-secret"; its value is then a
    // text, not true, so no service is inserted.
    const [id, name] = /^Accounts_OAuth_Custom-(.+?)(?=-url$|-id$|$)/.exec(_id) ?? []
    if (!name) return
    const value = (suffix = '') => data.settings.findOne(id + suffix)?.value
    const service = name.toLowerCase()
    // Removing first avoids a second entry when a field of an enabled service changes. The custom
    // flag spares other entries of the same name.
    loginServices(server).remove({ service, custom: true })
    if (value() !== true) return
    loginServices(server).insert({
      service,
      custom: true,
      serverURL: String(value('-url')),
      clientId: String(value('-id')),
    })
  })

  server.method('addOAuthService', function (name) {
    // Settings that exist are left out, so adding a service again keeps the values already
    // entered.
    data.addSettings(serviceSettings(this, name).filter(({ _id }) => !data.settings.findOne(_id)))
  })

  server.method('removeOAuthService', function (name) {
    for (const { _id } of serviceSettings(this, name)) data.settings.remove(_id)
  })

  server.method('refreshOAuthService', function () {
    this.requirePermission('add-oauth-service')
  })
}
