import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import type { Pager } from '../../platform/requests'

/** Holds the row of a list that the panel beside it shows. It follows the list, but stays while a filter hides it. */
export const chosenRow = <Row extends { _id: string }>({ rows }: Pick<Pager<Row>, 'rows'>) => {
  const chosen = new ReactiveVar<Row | undefined>(undefined)
  const id = computed(() => chosen.get()?._id)
  const listed = computed(() => (id() ? rows.findOne(id()) : undefined))
  autorun(() => {
    const row = listed()
    if (row) chosen.set(row)
  })
  return chosen
}
