import { t } from '../../foundation/language/texts'
import { serverDefault } from '../../foundation/users/preferences'
import type { FormState } from '../../shell/forms/createForm'
import type { Values } from './values'

export interface SectionProps {
  form: FormState<Values>
}

/** Options from pairs of a value and the key of its text. */
export const choices = <const Value>(...pairs: [Value, string][]) =>
  pairs.map(([value, key]) => ({ value, label: t(key) }))

export const globalPlaceholder = (name: 'idleTimeLimit' | 'desktopNotificationDuration') =>
  `${t('Use_Global_Settings')} (${serverDefault(name) ?? 0})`
