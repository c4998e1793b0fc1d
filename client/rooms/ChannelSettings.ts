import { Registry } from '../platform/registry'
import type { TemplateName } from '../platform/templates'

type Place = 'room' | 'admin-room'

interface ChannelSettingsOption {
  id: string
  /** Where the option shows. The default is everywhere. */
  group?: Place[]
  template: TemplateName
  /** Data for the template. The caller's data overrides it. */
  data?: object | (() => object)
  validation?: (data: { rid?: string }) => unknown
  order?: number
}

const options = new Registry<ChannelSettingsOption>()

/** The rows that features add to a room's information panel and to the administration's room editor. */
export const ChannelSettings = {
  addOption: (option: ChannelSettingsOption) => options.add(option),

  /** Reactive. */
  getOptions: (data: { rid?: string } = {}, place?: Place) =>
    options
      .offered()
      .filter(({ group }) => !place || !group || group.includes(place))
      .filter(({ validation }) => !validation || validation(data))
      .map((option) => ({
        ...option,
        data: { ...(typeof option.data === 'function' ? option.data() : option.data), ...data },
      })),
}
