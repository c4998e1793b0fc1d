import type { EditorFields, PrivateSetting, SettingType } from '../../client/admin/settings/records'
import type { SettingName, Settings } from '../../client/foundation/settings'

export interface StoredSetting extends PrivateSetting {
  /** Sent to every client. The others go only to those who may open the editor. */
  public?: boolean
}

interface Description extends EditorFields {
  value: unknown
  /** By default it follows from `value` and `values`. */
  type?: SettingType
  /** The choices: keys that are their own labels, or pairs of key and label. */
  values?: (string | [key: string | number, i18nLabel: string])[]
  /** The switch that must be on for this setting to be edited: short for an `enableQuery`. */
  enabledBy?: string
}

/** By id, the default value alone or a full description. A setting that the client reads has the type that it expects. */
type Declarations = Record<string, boolean | number | string | Description> & {
  [Name in SettingName]?: Settings[Name] | (Description & { value: Settings[Name] })
}

const inferType = ({ value, values }: Description): SettingType => {
  if (values) return Array.isArray(value) ? 'multiSelect' : 'select'
  if (typeof value === 'boolean') return 'boolean'
  return typeof value === 'number' ? 'int' : 'string'
}

const declareSettings =
  (isPublic: boolean) =>
  (place: string, declarations: Declarations): StoredSetting[] => {
    const [group, section] = place.split(' > ')
    return Object.entries<Declarations[string]>(declarations).map(([_id, declared]) => {
      const description = typeof declared === 'object' ? declared : { value: declared }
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
export const publicSettings = declareSettings(true)

/** Like `publicSettings`, for those that only the server and the settings editor read. */
export const privateSettings = declareSettings(false)
