/*
 * Lists the console's pages as plain data, one entry for each route, with its path, title,
 * required permission and a function that loads its component. Nothing is registered or checked
 * here; that is left to whoever reads `pages`. The components are imported only when `screen` is
 * called, so reading the list doesn't load them.
 */
import type { Component } from 'solid-js'
import type { Permission } from '../../foundation/users/permissions'
import type { RouteName } from '../../platform/router'
import type { Screen } from './screen'

export interface ConsolePage {
  /** Of the route. */
  name: RouteName
  /**
   * A part that starts with a colon is a parameter. Its name has to match the key given on
   * navigation: the list of departments passes `{ _id }` to the route whose path holds `:_id`.
   */
  path: string
  /** Key of its text. */
  title: string
  /**
   * Needed to open the page. Screens may ask for further permissions for single parts or actions.
   */
  permission: Permission
  /**
   * A function rather than a promise, because `import()` starts loading as soon as it runs. It
   * resolves to the component itself, taken from the module by its exported name, so renaming an
   * export means changing the entry here too.
   */
  screen: () => Promise<Component<Screen>>
}

/**
 * Paths with a parameter can't be confused with those for new records: '/departments/:_id/edit'
 * has three parts and '/departments/new' has two, so their order in the list doesn't decide
 * between them.
 */
export const pages: ConsolePage[] = [
  {
    name: 'livechat-dashboard',
    path: '/dashboard',
    title: 'Livechat_Dashboard',
    permission: 'view-livechat-manager',
    screen: async () => (await import('./Dashboard')).Dashboard,
  },
  {
    name: 'livechat-current-chats',
    path: '/current',
    title: 'Current_Chats',
    permission: 'view-livechat-current-chats',
    screen: async () => (await import('./chats/CurrentChats')).CurrentChats,
  },
  {
    name: 'livechat-analytics',
    path: '/analytics',
    title: 'Analytics',
    permission: 'view-livechat-analytics',
    screen: async () => (await import('./figures/Analytics')).Analytics,
  },
  {
    name: 'livechat-real-time-monitoring',
    path: '/real-time-monitoring',
    title: 'Real_Time_Monitoring',
    permission: 'view-livechat-real-time-monitoring',
    screen: async () => (await import('./figures/Monitoring')).Monitoring,
  },
  {
    name: 'livechat-managers',
    path: '/managers',
    title: 'Livechat_managers',
    permission: 'manage-livechat-managers',
    screen: async () => (await import('./people/Managers')).Managers,
  },
  {
    name: 'livechat-agents',
    path: '/agents',
    title: 'Livechat_agents',
    permission: 'manage-livechat-agents',
    screen: async () => (await import('./people/Agents')).Agents,
  },
  {
    name: 'livechat-departments',
    path: '/departments',
    title: 'Departments',
    permission: 'view-livechat-departments',
    screen: async () => (await import('./people/Departments')).Departments,
  },
  {
    name: 'livechat-department-edit',
    path: '/departments/:_id/edit',
    title: 'Edit_Department',
    permission: 'view-livechat-departments',
    // The right to view departments is enough to get here. The form itself asks for two more
    // permissions to decide which fields it shows and which method it saves with.
    screen: async () => (await import('./people/DepartmentForm')).DepartmentForm,
  },
  {
    name: 'livechat-department-new',
    path: '/departments/new',
    title: 'New_Department',
    permission: 'view-livechat-departments',
    // The same component as for editing. This path carries no `_id`, and the form takes a missing
    // id as a new department.
    screen: async () => (await import('./people/DepartmentForm')).DepartmentForm,
  },
  {
    name: 'livechat-triggers',
    path: '/triggers',
    title: 'Triggers',
    permission: 'view-livechat-triggers',
    screen: async () => (await import('./widget/Triggers')).Triggers,
  },
  {
    name: 'livechat-trigger-edit',
    path: '/triggers/:_id/edit',
    title: 'Edit_Trigger',
    permission: 'view-livechat-triggers',
    screen: async () => (await import('./widget/TriggerForm')).TriggerForm,
  },
  {
    name: 'livechat-trigger-new',
    path: '/triggers/new',
    title: 'New_Trigger',
    permission: 'view-livechat-triggers',
    // Shares its component with the edit route; the path differs by having no `_id`.
    screen: async () => (await import('./widget/TriggerForm')).TriggerForm,
  },
  {
    name: 'livechat-installation',
    path: '/installation',
    title: 'Installation',
    permission: 'view-livechat-manager',
    screen: async () => (await import('./widget/Installation')).Installation,
  },
  {
    name: 'livechat-appearance',
    path: '/appearance',
    title: 'Appearance',
    permission: 'view-livechat-appearance',
    screen: async () => (await import('./widget/Appearance')).Appearance,
  },
  {
    name: 'livechat-officeHours',
    path: '/officeHours',
    title: 'Office_Hours',
    permission: 'view-livechat-officeHours',
    screen: async () => (await import('./widget/OfficeHours')).OfficeHours,
  },
  {
    name: 'livechat-customfields',
    path: '/customfields',
    title: 'Custom_Fields',
    permission: 'view-livechat-customfields',
    screen: async () => (await import('./chats/CustomFields')).CustomFields,
  },
  {
    name: 'livechat-customfield-edit',
    path: '/customfields/:_id/edit',
    title: 'Edit_Custom_Field',
    permission: 'view-livechat-customfields',
    screen: async () => (await import('./chats/CustomFieldForm')).CustomFieldForm,
  },
  {
    name: 'livechat-customfield-new',
    path: '/customfields/new',
    title: 'New_Custom_Field',
    permission: 'view-livechat-customfields',
    // One component serves both the edit route and this one, which passes no `_id`.
    screen: async () => (await import('./chats/CustomFieldForm')).CustomFieldForm,
  },
  {
    name: 'livechat-webhooks',
    path: '/webhooks',
    title: 'Webhooks',
    permission: 'view-livechat-webhooks',
    screen: async () => (await import('./integrations/Webhooks')).Webhooks,
  },
  {
    name: 'livechat-facebook',
    path: '/facebook',
    title: 'Facebook Messenger',
    permission: 'view-livechat-facebook',
    screen: async () => (await import('./integrations/Facebook')).Facebook,
  },
]
