import { join } from 'node:path'
import { normalizePath, type Plugin } from 'vite'
import { client, isCatalogue, isModule, readCatalogues, type Texts } from './catalogues.ts'
import { namedTexts } from './keys.ts'

const table = normalizePath(join(client, 'foundation/language/english.ts'))

const merge = (): Texts => Object.assign({}, ...readCatalogues().values())

/**
 * Gives each module of the client the English texts that it names, so that they load with it. Also makes
 * `languages/en.json` of all texts, for the keys that only the server names.
 */
export const englishTexts = (): Plugin => {
  let all = merge()
  return {
    name: 'english-texts',
    enforce: 'pre',
    transform(code, id) {
      const [path] = id.split('?')
      if (!path.startsWith(normalizePath(client)) || !isModule.test(path)) return
      const texts = namedTexts(path, code, all)
      if (Object.keys(texts).length === 0) return
      // On the module's first line, so that the other lines keep their numbers.
      const head = `import { addTexts as $addTexts } from ${JSON.stringify(table)}; $addTexts(${JSON.stringify(texts)});`
      return { code: head + code, map: null }
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        if (!request.url?.endsWith('/languages/en.json')) return next()
        response.setHeader('Content-Type', 'application/json')
        response.end(JSON.stringify(all))
      })
      server.watcher.on('all', (_event, path) => {
        if (!isCatalogue.test(path)) return
        try {
          all = merge()
        } catch (error) {
          return server.config.logger.error(`${path}: ${error}`)
        }
        server.moduleGraph.invalidateAll()
        server.ws.send({ type: 'full-reload' })
      })
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'languages/en.json', source: JSON.stringify(all) })
    },
  }
}
