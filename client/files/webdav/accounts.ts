import { runWithOwner } from 'solid-js'
import { mirror } from '../../foundation/data/mirror'
import { APIClient } from '../../foundation/network/rest'
import { Notifications } from '../../foundation/network/streams'
import { accounts } from '../../platform/accounts'
import { ReactiveVar } from '../../platform/reactivity'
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

/** Whether this login's accounts have arrived, or else why not. */
export const accountsState = new ReactiveVar<{ ready?: boolean; error?: unknown }>({})

const fetchAccounts = () =>
  APIClient.v1.get('webdav.getMyAccounts').catch((error) => {
    if (!accountsState.get().ready) accountsState.set({ error })
    throw error
  })

let refresh: (() => void) | undefined

export const reloadWebdavAccounts = () => {
  accountsState.set({})
  refresh?.()
}

/** Keeps `WebdavAccounts` current from now on, also after the screen that asked has gone. */
export const syncWebdavAccounts = () => {
  if (refresh) return
  runWithOwner(null, () => {
    accounts.onLogin(() => Notifications.onUser('webdav', applyChange))
    accounts.onLogout(() => {
      WebdavAccounts.remove({})
      accountsState.set({})
    })
    refresh = mirror(fetchAccounts, (answer) => {
      WebdavAccounts.replaceAll(answer.accounts)
      accountsState.set({ ready: true })
    })
  })
}
