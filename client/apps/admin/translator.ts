import { hasText, t } from '../../foundation/language/texts'
import { getI18nKeyForApp } from '../textKeys'

export type Translate = (key: string | undefined) => string

/** On an app's page its own text for a key comes before ours. */
export const translatorFor =
  (appId: string): Translate =>
  (key) => {
    if (!key) return ''
    const own = getI18nKeyForApp(key, appId)
    return t(hasText(own) ? own : key)
  }
