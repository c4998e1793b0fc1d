import { ReactiveVar } from './reactivity'
import { retry } from './retry'

/** Returns a reactive getter that loads a module on first use. It returns undefined until the module has loaded. */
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
