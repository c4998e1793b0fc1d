/*
 * Puts WebDAV into the message box and the message menu. An autorun keeps one upload entry per
 * account in step with `WebdavAccounts`, which `syncWebdavAccounts` fills, and the dialogs are
 * imported when an entry is used. The entries show only while the setting is on.
 */
import { settings } from '../../foundation/settings'
import { MessageAction } from '../../messages/actions/MessageAction'
import { autorun } from '../../platform/reactivity'
import { messageBox } from '../../rooms/composer/composerActions'
import { opening } from '../../shell/overlays/keptKeys'
import { labelOf, syncWebdavAccounts, WebdavAccounts } from './accounts'

const isEnabled = () => settings.get('Webdav_Integration_Enabled')

const listAccounts = () => {
  // Clears the entries of the last run, or a removed account would keep its own. `Add Server` has
  // another id and stays.
  messageBox.actions.remove('WebDAV', /^webdav-upload-/)
  for (const account of WebdavAccounts.find().fetch()) {
    messageBox.actions.add('WebDAV', account._id, {
      id: `webdav-upload-${account._id.toLowerCase()}`,
      text: labelOf(account),
      icon: 'cloud-plus',
      condition: isEnabled,
      action: async () => (await opening(import('./WebdavFilePicker'))).openFilePicker(account),
    })
  }
}

/** Runs once, when the integration is first switched on. */
export const registerWebdav = () => {
  messageBox.actions.add('WebDAV', 'Add Server', {
    id: 'add-webdav',
    icon: 'plus',
    condition: isEnabled,
    action: async () => (await opening(import('./AddWebdavAccount'))).askForAccount(),
  })
  // The first run finds no accounts yet; their arrival runs it again.
  autorun(listAccounts)
  syncWebdavAccounts()
  MessageAction.addButton({
    id: 'webdav-upload',
    icon: 'upload',
    label: 'Save_To_Webdav',
    order: 100,
    condition: ({ msg, subscription }) => isEnabled() && subscription && msg.file && WebdavAccounts.findOne({}),
    // A method and not an arrow function, since the message comes through `this`.
    async action() {
      const attachment = this.msg.attachments?.[0]
      const { chooseAccount } = await import('./SelectWebdavAccount')
      if (attachment) chooseAccount(attachment)
    },
  })
}
