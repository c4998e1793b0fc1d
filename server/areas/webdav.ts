/*
 * Keeps each server's table of WebDAV accounts and lets users list and remove their own. The
 * table's change listener tells the owner about changes, so code that inserts or removes an
 * account sends no notice itself.
 */
import type { WebdavAccount } from '../../client/files/webdav/accounts'
import { perServer } from '../core/area'
import { check } from '../core/check'
import { invalid } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import { Table, toldAs } from '../core/table'
import { sampleId } from '../sample/users'

export const settings = [
  publicSettings('Webdav_Integration', {
    Webdav_Integration_Enabled: false,
  }),
]

export const webdavAccounts = perServer(() => new Table<WebdavAccount & { userId: string }>())

/**
 * Picks the fields that go to clients, which leaves out `userId`. A field added to the table stays
 * on the server until it is named here.
 */
const shown = ({ _id, name, username, server_url }: WebdavAccount) => ({ _id, name, username, server_url })

export const sample = (server: Server) => {
  const account = { userId: sampleId('ann'), username: 'ann' }
  webdavAccounts(server).insert({ ...account, name: 'Team drive', server_url: 'https://drive.parlonet.example/dav' })
  webdavAccounts(server).insert({ ...account, server_url: 'https://archive.parlonet.example' })
}

export const register = (server: Server) => {
  const accounts = webdavAccounts(server)

  accounts.onChange((action, account) => {
    const type = toldAs(action)
    server.notifyUser(account.userId, 'webdav', { type, account: shown(account) })
  })

  server.rest('GET', 'webdav.getMyAccounts', (request) => ({
    accounts: accounts.find({ userId: request.requireUser()._id }).map(shown),
  }))

  server.method('removeWebdavAccount', function (_id) {
    const userId = this.requireUser()._id
    check(_id, 'string')
    // Searching by both id and owner gives somebody else's account the same error as one that does
    // not exist.
    if (!accounts.findOne({ _id, userId })) throw invalid('account')
    accounts.remove(_id)
  })
}
