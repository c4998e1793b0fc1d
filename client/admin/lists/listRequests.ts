import { escapeRegExp } from '../../platform/escapeRegExp'

export const pageSize = 50

/** For an endpoint that promises no total: a page that isn't full is the last. */
export const pageOf = <Row>(rows: Row[], offset: number) => ({
  rows,
  total: rows.length < pageSize ? offset + rows.length : undefined,
})

/** The condition for a typed filter. It is a regular expression; a text that is none, such as "(", is taken literally. */
export const matching = (filter: string) => {
  try {
    RegExp(filter)
    return { $regex: filter, $options: 'i' }
  } catch {
    return { $regex: escapeRegExp(filter), $options: 'i' }
  }
}
