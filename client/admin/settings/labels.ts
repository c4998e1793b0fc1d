import { hasText, t } from '../../foundation/language/texts'
import { capitalised } from '../../platform/capitalised'
import type { PrivateSetting, SettingOption } from './records'

/** "Message_AllowPinning" reads "Allow pinning" where "Message" goes without saying. */
const inWords = (key: string, headings: (string | undefined)[]) => {
  if (key.includes(' ')) return key
  const heading = headings.find((name) => name && key.startsWith(`${name}_`))
  const words = key
    .slice(heading ? heading.length + 1 : 0)
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/[_-]+/g, ' ')
    .replace(/ [A-Z][a-z]+/g, (word) => word.toLowerCase())
  return capitalised(words)
}

/**
 * The label of a setting, section or group, whose key the server names. Our own are kept under "Label_…": under the
 * setting's id, the build would add them to every module that reads the setting.
 */
export const labelOf = (key: string, ...headings: (string | undefined)[]) => {
  const known = [key, `Label_${key}`].find(hasText)
  return known ? t(known) : inWords(key, headings)
}

/** What a choice is called. Only countries have a prefix that nobody should read. */
export const optionLabel = ({ key, i18nLabel }: SettingOption) => {
  const label = i18nLabel ?? String(key)
  return t(hasText(label) ? label : label.replace(/^Country_/, ''))
}

export const recordLabel = ({ _id, i18nLabel, section, group }: PrivateSetting) =>
  (i18nLabel && labelOf(i18nLabel, section, group)) || _id
