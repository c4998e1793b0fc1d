import type { EditorFields, PrivateSetting, SettingType } from '../../client/admin/settings/records'
import type { Settings } from '../../client/foundation/settings'

export interface StoredSetting extends PrivateSetting {
  /** Sent to every client. The others go only to those who may open the editor. */
  public?: boolean
}

interface Description<Name = string, Value = unknown> extends EditorFields {
  value: Value
  /** By default it follows from `value` and `values`. */
  type?: SettingType
  /** The choices: keys that are their own labels, or pairs of key and label. */
  values?: (string | [key: string | number, i18nLabel: string])[]
  /** The switch that must be on for this setting to be edited: short for an `enableQuery`. */
  enabledBy?: Name
}

/** By name, the default value alone or a full description. */
export type Declarations<Values> = {
  [Name in keyof Values]?: Values[Name] | Description<keyof Values, Values[Name]>
}

/** All that the client reads. It finds colours and ways to log in by the start of their names. */
type PublicSettings = Settings & { [name: `theme-color-${string}` | `Accounts_OAuth_${string}`]: boolean | string }

interface Declared<Name> extends Array<StoredSetting> {
  /** Never set: it carries the names for the compiler. */
  names?: Name
}

const inferType = ({ value, values }: Description): SettingType => {
  if (values) return Array.isArray(value) ? 'multiSelect' : 'select'
  if (typeof value === 'boolean') return 'boolean'
  return typeof value === 'number' ? 'int' : 'string'
}

const declareSettings = (isPublic: boolean, place: string, declarations: Record<string, unknown>): StoredSetting[] => {
  const [group, section] = place.split(' > ')
  return Object.entries(declarations).map(([_id, declared]) => {
    const description = typeof declared === 'object' ? (declared as Description) : { value: declared }
    const { values, enabledBy, ...fields } = description
    const choices = values?.map((choice) => (typeof choice === 'string' ? ([choice, choice] as const) : choice))
    return {
      _id,
      type: inferType(description),
      public: isPublic,
      group,
      ...(section && { section }),
      i18nLabel: _id,
      i18nDescription: `${_id}_Description`,
      packageValue: fields.value,
      ...(fields.type === 'color' && { editor: 'color', allowedTypes: ['color'] }),
      ...(choices && { values: choices.map(([key, i18nLabel]) => ({ key, i18nLabel })) }),
      ...(enabledBy && { enableQuery: { _id: enabledBy, value: true } }),
      ...fields,
    }
  })
}

/**
 * Declares the settings of a "Group" or of a "Group > Section", in the order in which the editor shows them.
 *
 *     publicSettings('Message > Katex', {
 *       Katex_Enabled: true,
 *       Katex_Dollar_Syntax: { value: false, enabledBy: 'Katex_Enabled' },
 *     })
 */
export const publicSettings = <Given extends Declarations<PublicSettings>>(
  place: string,
  // Without the second half, a misspelt name would pass.
  declarations: Given & Record<Exclude<keyof Given, keyof PublicSettings>, never>,
): Declared<keyof Given> => declareSettings(true, place, declarations)

/** Like `publicSettings`, for those that only the server and the settings editor read. */
export const privateSettings = <Name extends string>(
  place: string,
  declarations: Record<Name, boolean | number | string | Description<NoInfer<Name> | keyof PublicSettings>>,
): Declared<Name> => declareSettings(false, place, declarations)

/** The server adds its list of areas here. */
// biome-ignore lint/suspicious/noEmptyInterface: the server extends it
export interface Areas {}

type NamesIn<Area> = Area extends { settings: Declared<infer Name>[] } ? Name : never

/** The name of a setting that some area declares. */
export type DeclaredSetting = NamesIn<Areas[keyof Areas]>
