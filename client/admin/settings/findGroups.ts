import { recordLabel } from './labels'
import { privateSettings } from './privateSettings'
import type { PrivateSetting } from './records'

const label = (record: PrivateSetting) => recordLabel({ ...record, i18nLabel: record.i18nLabel || record._id })

/** The groups whose own label, or that of one of their settings, contains a text; all of them if none does. */
export const findGroups = (text: string) => {
  const { collection } = privateSettings()
  const searched = text ? collection.find().fetch() : []
  const matches = searched.filter((record) => label(record).toLowerCase().includes(text.toLowerCase()))
  const found = new Set(matches.map(({ _id, group }) => group || _id))
  return collection
    .find({ type: 'group' })
    .fetch()
    .filter(({ _id }) => found.size === 0 || found.has(_id))
    .map((group) => ({ _id: group._id, label: label(group) }))
    .sort((a, b) => a.label.toLowerCase().localeCompare(b.label.toLowerCase()))
}
