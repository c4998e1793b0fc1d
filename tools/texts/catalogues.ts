import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

export type Texts = Record<string, string>

export const client = join(import.meta.dirname, '../../client')

/** The client's files whose paths match. */
export const clientFiles = (pattern: RegExp) =>
  readdirSync(client, { recursive: true, encoding: 'utf8' })
    .map((path) => join(client, path))
    .filter((path) => pattern.test(path))
    .sort()

export const isCatalogue = /[\\/]en\.json$/
export const isModule = /(?<!\.(test|journey|d))\.tsx?$/

/** The English texts of each folder, by the path of its file. */
export const readCatalogues = () =>
  new Map(clientFiles(isCatalogue).map((path): [string, Texts] => [path, JSON.parse(readFileSync(path, 'utf8'))]))
