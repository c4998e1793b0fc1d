/*
 * Adds the translation button to the rooms' tab bar and loads the rest of the feature only once it
 * is enabled and permitted.
 */
import { settings } from '../foundation/settings'
import { hasPermission } from '../foundation/users/permissions'
import { autorun } from '../platform/reactivity'
import { retry } from '../platform/retry'
import { templatesFrom } from '../platform/templates'
import { TabBar } from '../shell/TabBar'

const isOn = () => Boolean(settings.get('AutoTranslate_Enabled')) && hasPermission('auto-translate')

export const registerTranslation = () => {
  templatesFrom(() => import('./TranslationPanel'), ['autoTranslateFlexTab'])
  TabBar.addButton({
    id: 'autotranslate',
    groups: ['channel', 'group', 'direct'],
    i18nTitle: 'Auto_Translate',
    icon: 'language',
    template: 'autoTranslateFlexTab',
    order: 20,
    condition: isOn,
  })
  // Waits for the first time that `isOn` holds and then stops, so the start runs once. Later
  // changes are followed through `isOn`, which is handed on.
  autorun((waiting) => {
    if (!isOn()) return
    waiting.stop()
    retry(() => import('./start')).then((module) => module?.startTranslation(isOn))
  })
}
