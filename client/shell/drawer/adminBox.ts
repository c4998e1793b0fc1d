import type { IconName } from '../../foundation/icons'
import { nonreactive, ReactiveVar } from '../../platform/reactivity'

interface Option {
  /** Name of the route that it leads to, or a path. */
  href: string
  /** Key of its text. */
  i18nLabel: string
  icon: IconName
  permissionGranted?: () => boolean
}

const options = new ReactiveVar<Option[]>([])

/** Entries that features add to the administration's menu. */
export const AdminBox = {
  addOption: (option: Option) => options.set([...nonreactive(() => options.get()), option]),

  /** Those that this person may use. */
  getOptions: () => options.get().filter(({ permissionGranted }) => permissionGranted?.() ?? true),
}
