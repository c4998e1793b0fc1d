/*
 * Holds the actions an administrator can take on an app and the messages that report their
 * outcome. The popover menu asks for confirmation where needed, sends the request through Apps,
 * and hands failures to handleAPIError, which other modules use as well.
 */
import { t } from '../../foundation/language/texts'
import type { RequestError } from '../../foundation/network/rest'
import { escapeHTML, unescapeHTML } from '../../platform/markup'
import { router } from '../../platform/router'
import { handleError } from '../../shell/errors'
import { confirm } from '../../shell/overlays/confirm'
import { type MenuItem, popover } from '../../shell/overlays/popover'
import { toast } from '../../shell/overlays/toasts'
import { AppStatus, isEnabledStatus } from '../protocol'
import type { App } from '../records'
import { Apps } from './Apps'
import { isFailureStatus } from './appState'

// @texts error-*

export const errorText = (error: unknown) =>
  String((error as RequestError).xhr?.responseJSON?.error || unescapeHTML(handleError(error, false)!))

/**
 * Returns nothing, so a promise that ends in catch(handleAPIError) resolves to undefined. Callers
 * can tell a failure by that.
 */
export const handleAPIError = (error: unknown) => {
  console.warn(error)
  toast.error(escapeHTML(errorText(error)))
}

/**
 * The status picks both the text key and the tone: a failure status gives an error toast, any
 * other an info toast. The app's name is escaped, as it comes from the app.
 */
export const warnStatusChange = (appName: string, status?: string) =>
  toast[isFailureStatus(status) ? 'error' : 'info'](escapeHTML(t(`App_status_${status}`)), escapeHTML(appName))

const ask = (name: string, question: string) => confirm({ text: `${name}\n${t(question)}`, cancelButtonText: t('No') })

/** The screens learn what came of an action from the apps stream. */
export const triggerAppPopoverMenu = ({ id, name, version, status }: App, currentTarget: Element) => {
  const setStatus = (wanted: string) =>
    Apps.setAppStatus(id, wanted).then((result) => warnStatusChange(name, result), handleAPIError)

  const logs: MenuItem = {
    icon: 'list-alt',
    name: t('View_Logs'),
    // The route's path has a place for the app's id alone, so the version is passed separately.
    action: () => router.go('app-logs', { appId: id }, { version }),
  }
  const enable: MenuItem = { icon: 'check', name: t('Enable'), action: () => setStatus(AppStatus.MANUALLY_ENABLED) }
  const disable: MenuItem = {
    icon: 'ban',
    name: t('Disable'),
    modifier: 'alert',
    async action() {
      // The menu does not wait for the request; setStatus deals with its own failure, so no
      // rejection is left unhandled.
      if (await ask(name, 'Apps_Marketplace_Deactivate_App_Prompt')) setStatus(AppStatus.MANUALLY_DISABLED)
    },
  }
  const uninstall: MenuItem = {
    icon: 'trash',
    name: t('Uninstall'),
    modifier: 'alert',
    async action() {
      if (await ask(name, 'Apps_Marketplace_Uninstall_App_Prompt')) Apps.uninstallApp(id).catch(handleAPIError)
    },
  }
  // An app is offered either Disable or Enable, depending on its current status. The status is
  // read when the menu opens, so a change that arrives later does not alter an open menu.
  const groups = [{ items: [logs] }, { items: [isEnabledStatus(status) ? disable : enable, uninstall] }]
  popover.open({ currentTarget, columns: [{ groups }] })
}
