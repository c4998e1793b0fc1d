import type { Plugin, Rollup } from 'vite'

const isLoggedIn = "localStorage['pn-login']"
const hasVylo = "document.getElementById('public-config').text.trim()"

/** The modules that `main.ts` goes on to load, and how the page knows beforehand that it will. */
const conditions = {
  'vylo/register.ts': hasVylo,
  'chat.ts': isLoggedIn,
  'vylo/inChat.ts': `${isLoggedIn} && ${hasVylo}`,
}

const append = `document.head.append(Object.assign(document.createElement('link'), { crossOrigin: '' }, link))`

/**
 * A browser with a stored login will need `chat.ts`, so the page asks for it without waiting for `main.ts` to run, and
 * likewise for the organisation layer. The script comes after the style sheet and runs when that has arrived, which
 * leaves `main.ts` a head start.
 */
export const preloadChat = (): Plugin => ({
  name: 'preload-chat',
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {}, chunk: main }) {
      const chunks = Object.values(bundle).filter((file): file is Rollup.OutputChunk => file.type === 'chunk')
      const lines = Object.entries(conditions).flatMap(([source, condition]) => {
        const entry = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(`/client/${source}`)))
        if (!entry) return []
        const needed = new Set([entry])
        for (const { imports } of needed) {
          for (const chunk of chunks) if (chunk !== main && imports.includes(chunk.fileName)) needed.add(chunk)
        }
        const links = [...needed].flatMap(({ fileName, viteMetadata }) => [
          { rel: 'modulepreload', href: fileName },
          ...[...(viteMetadata?.importedCss ?? [])].map((href) => ({ rel: 'preload', as: 'style', href })),
        ])
        return `if (${condition}) for (const link of ${JSON.stringify(links)}) ${append}`
      })
      // A browser that denies its storage throws at its name.
      const script = `try {\n${lines.join('\n')}\n} catch {}`
      return lines.length > 0 ? [{ tag: 'script', children: script, injectTo: 'body' }] : undefined
    },
  },
})
