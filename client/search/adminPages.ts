/*
 * Adds one admin page, offered to the admin role, whose code is imported only when its screen is
 * loaded.
 */
import { hasRole } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { addAdminPage } from '../shell/admin/addAdminPage'

export const registerAdminPages = () =>
  addAdminPage('/admin/chatpal', {
    name: 'chatpal-admin',
    permission: () => hasRole(accounts.userId() ?? '', 'admin'),
    screen: async () => (await import('./chatpal/Admin')).ChatpalAdmin,
  })
