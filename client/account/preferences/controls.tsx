/*
 * Holds small helpers for the preference sections: the props they take, labelled options, two
 * kinds of yes or no control, and a placeholder that names the server's default.
 */
import { t } from '../../foundation/language/texts'
import type { FormState } from '../../shell/forms/createForm'
import type { FieldProps } from '../../shell/forms/Field'
import { RadioGroup } from '../../shell/forms/RadioGroup'
import { serverDefault, type Values } from './values'

export interface SectionProps {
  form: FormState<Values>
}

/** Options from pairs of a value and the key of its text. */
export const choices = <const Value,>(...pairs: [Value, string][]) =>
  pairs.map(([value, key]) => ({ value, label: t(key) }))

/**
 * The option values are real booleans and not their texts, so the field is bound to true or false.
 */
export const TrueOrFalse = (props: FieldProps<boolean | undefined>) => (
  <RadioGroup inline options={choices([true, 'True'], [false, 'False'])} {...props} />
)

export const OnOrOff = (props: FieldProps<boolean | undefined>) => (
  <RadioGroup inline options={choices([true, 'On'], [false, 'Off'])} {...props} />
)

/**
 * A default of 300 shows as the text for global settings followed by (300), and a missing default
 * shows as 0.
 */
export const globalPlaceholder = (name: 'idleTimeLimit' | 'desktopNotificationDuration') =>
  `${t('Use_Global_Settings')} (${serverDefault(name) ?? 0})`
