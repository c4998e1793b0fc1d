import { ReactiveVar } from './reactivity'
import { retry } from './retry'

/**
 * A module that is fetched when somebody first asks for it. It answers nothing until it is there; whoever asked inside
 * a computation then runs again.
 */
export const onDemand = <Module extends object>(load: () => Promise<Module>) => {
  const module = new ReactiveVar<Module | undefined>(undefined)
  let asked = false
  return () => {
    if (!asked) {
      asked = true
      retry(load).then((loaded) => module.set(loaded))
    }
    return module.get()
  }
}
