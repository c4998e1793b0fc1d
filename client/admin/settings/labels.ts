import { hasText, t } from '../../foundation/language/texts'

/** "Message_AllowPinning" in the group "Message" reads "Allow pinning". */
const inWords = (key: string, group = '') => {
  if (key.includes(' ')) return key
  const words = (key.startsWith(`${group}_`) ? key.slice(group.length + 1) : key)
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/[_-]+/g, ' ')
    .replace(/ [A-Z][a-z]+/g, (word) => word.toLowerCase())
  return words.charAt(0).toUpperCase() + words.slice(1)
}

/**
 * The label of a setting, section or group, whose key the server names. Our own are kept under "Label_…": under the
 * setting's id, the build would add them to every module that reads the setting.
 */
export const labelOf = (key: string, group?: string) => {
  const known = [key, `Label_${key}`].find(hasText)
  return known ? t(known) : inWords(key, group)
}
