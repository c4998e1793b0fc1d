import { t } from '../../foundation/language/texts'
import { privateSettings } from './privateSettings'

/** The groups whose own label, or that of one of their settings, contains a text; all of them if none does. */
export const findGroups = (text: string) => {
  const { collection } = privateSettings()
  const matches = (text ? collection.find().fetch() : []).filter((record) =>
    t(record.i18nLabel || record._id)
      .toLowerCase()
      .includes(text.toLowerCase()),
  )
  const found = new Set(matches.map(({ _id, group }) => group || _id))
  return collection
    .find({ type: 'group' })
    .fetch()
    .filter(({ _id }) => found.size === 0 || found.has(_id))
    .map((group) => ({ _id: group._id, label: t(group.i18nLabel || group._id) }))
    .sort((a, b) => a.label.toLowerCase().localeCompare(b.label.toLowerCase()))
}
