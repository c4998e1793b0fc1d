import { labelOf } from './labels'
import { privateSettings } from './privateSettings'
import type { PrivateSetting } from './records'

/** In full: "SMTP host", where the editor shows only "Host" under "SMTP". */
const label = ({ _id, i18nLabel }: PrivateSetting) => labelOf(i18nLabel || _id)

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
