import { runWithOwner } from 'solid-js'
import { mirror } from '../../foundation/data/mirror'
import { APIClient } from '../../foundation/network/rest'
import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { Collection } from '../../platform/store/collection'

export interface WebdavAccount {
  _id: string
  name?: string
  username: string
  server_url: string
}

/** The user's accounts on WebDAV servers. Empty until `syncWebdavAccounts` has been called. */
export const WebdavAccounts = new Collection<WebdavAccount>()

export const labelOf = ({ name, username, server_url }: WebdavAccount) =>
  name || `${username}@${server_url.replace(/^https?:\/\//i, '')}`

const applyChange = ({ type, account }: { type: string; account: WebdavAccount }) => {
  if (type === 'changed') WebdavAccounts.upsert(account._id, account)
  if (type === 'removed') WebdavAccounts.remove(account._id)
}

let isSyncing = false

/** Keeps `WebdavAccounts` current from now on, also after the screen that asked has gone. */
export const syncWebdavAccounts = () => {
  if (isSyncing) return
  isSyncing = true
  runWithOwner(null, () => {
    accounts.onLogin(() => Notifications.onUser('webdav', applyChange))
    accounts.onLogout(() => WebdavAccounts.remove({}))
    mirror(
      () => APIClient.v1.get<{ accounts: WebdavAccount[] }>('webdav.getMyAccounts'),
      (answer) => WebdavAccounts.replaceAll(answer.accounts),
    )
  })
}
