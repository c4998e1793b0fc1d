/*
 * Lets holders of one permission replace and restore the site's pictures. A picture is a setting
 * of type asset, and an upload lives in the server's files under a path built from the asset's
 * name. Setting a picture stores the bytes and points the setting at them; unsetting deletes the
 * file and puts the packaged value back.
 */
import mime from 'mime'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { invalid } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const permissions = {
  'manage-assets': ['admin'],
}

const picture = (asset: string, value = {}) => ({
  value,
  type: 'asset' as const,
  asset,
  fileConstraints: { extensions: ['svg', 'png', 'jpg', 'jpeg'] },
})

export const settings = [
  publicSettings('Assets', {
    Assets_logo: picture('logo', { defaultUrl: 'images/logo/logo.svg' }),
    Assets_background: picture('background'),
  }),
]

export const register = (server: Server) => {
  const { data } = server

  const settingOf = (caller: Caller, asset: unknown) => {
    caller.requirePermission('manage-assets')
    check(asset, 'string')
    const setting = data.settings.findOne({ type: 'asset', asset })
    if (!setting) throw invalid('asset')
    return setting
  }

  server.method('setAsset', function (content, type, asset) {
    const { _id, packageValue, fileConstraints } = settingOf(this, asset)
    check(content, 'string')
    check(type, 'string')
    // A type that mime does not know gives an empty extension, which the list of allowed
    // extensions then turns away.
    const extension = mime.getExtension(type) ?? ''
    if (!fileConstraints?.extensions?.includes(extension)) {
      throw invalid('file-type')
    }
    const name = `${asset}.${extension}`
    // The content has one character per byte, so latin1 restores the bytes; UTF-8 would turn each
    // one above 127 into two.
    server.files.set(`/site-assets/${name}`, { name, type, bytes: Buffer.from(content, 'latin1') })
    // Spreading the packaged value keeps its defaultUrl beside the new url. The url has no leading
    // slash, unlike the file's key, so unsetAsset adds one.
    data.setSetting(_id, { ...(packageValue as object), url: `site-assets/${name}` })
  })

  server.method('unsetAsset', function (asset) {
    const { _id, value, packageValue } = settingOf(this, asset)
    server.files.delete(`/${(value as { url?: string }).url}`)
    data.setSetting(_id, packageValue)
  })

  // The stand-in's clients follow the settings as they change, so there is nothing to do.
  server.method('refreshClients', function () {
    this.requirePermission('manage-assets')
  })

  server.serveFiles('/site-assets/:file')
}
