import { handleError } from '../shell/errors'

/**
 * The `save` of a form whose fields each have their own call. The calls run side by side in the order of `values`, and a
 * field whose call fails, or returns false, stays changed.
 */
export const saveEach = async <Values extends object>(
  values: Values,
  changes: Partial<Values>,
  save: (name: keyof Values) => Promise<unknown>,
  markSaved: (saved: Partial<Values>) => void,
) => {
  const saveOne = async (name: keyof Values) => {
    const isSaved = (await save(name)) !== false
    if (isSaved) markSaved({ [name]: values[name] } as Partial<Values>)
    return isSaved
  }
  const changed = Object.keys(values).filter((name) => name in changes) as (keyof Values)[]
  const answers = await Promise.all(changed.map((name) => saveOne(name).catch(handleError)))
  // Otherwise the form would take all of them as saved.
  return answers.every(Boolean)
}
