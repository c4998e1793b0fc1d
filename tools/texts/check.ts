import { readFileSync } from 'node:fs'
import { relative } from 'node:path'
import { clientFiles, isModule, readCatalogues } from './catalogues.ts'
import { translatedKeys } from './keys.ts'

/** Returns a line for each key that is defined twice, and for each literal key that a module translates but nobody defines. */
export const textFaults = () => {
  const problems: string[] = []
  const homes = new Map<string, string>()
  for (const [path, texts] of readCatalogues()) {
    const file = relative('.', path)
    for (const key of Object.keys(texts)) {
      const home = homes.get(key)
      if (home) problems.push(`${file}: "${key}" is also in ${home}. Delete one: every folder can use the other.`)
      else homes.set(key, file)
    }
  }
  for (const path of clientFiles(isModule)) {
    const code = readFileSync(path, 'utf8')
    for (const { key, start } of translatedKeys(path, code)) {
      if (homes.has(key)) continue
      const place = `${relative('.', path)}:${code.slice(0, start).split('\n').length}`
      problems.push(`${place}: no text for "${key}". Correct the key, or add it to the en.json of this feature.`)
    }
  }
  return problems
}
