import type { Plugin, Rollup } from 'vite'

/**
 * A browser with a stored login will need `chat.ts`, so the page asks for it without waiting for `main.ts` to run. The
 * script stands behind the style sheet and runs when that has arrived, which leaves `main.ts` a head start.
 */
export const preloadChat = (): Plugin => ({
  name: 'preload-chat',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {}, chunk: main }) {
      const chunks = Object.values(bundle).filter((file): file is Rollup.OutputChunk => file.type === 'chunk')
      const chat = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith('/client/chat.ts'))
      if (!chat) return
      const needed = chunks.filter(
        (chunk) => chunk === chat || (chunk !== main && chat.imports.includes(chunk.fileName)),
      )
      const links = needed.flatMap(({ fileName, viteMetadata }) => [
        { rel: 'modulepreload', href: fileName },
        ...[...(viteMetadata?.importedCss ?? [])].map((href) => ({ rel: 'preload', as: 'style', href })),
      ])
      const append = `document.head.append(Object.assign(document.createElement('link'), { crossOrigin: '' }, link))`
      const children = `if (localStorage['pn-login']) for (const link of ${JSON.stringify(links)}) ${append}`
      return [{ tag: 'script', children, injectTo: 'body' }]
    },
  },
})
