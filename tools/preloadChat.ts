import type { Plugin, Rollup } from 'vite'

/** Of a login that has ended by itself only the user's id is left. */
const isLoggedIn = "localStorage['pn-login']?.includes('token')"
const hasVylo = "document.getElementById('public-config').text.trim()"

/** The modules that `main.ts` goes on to load, and how the page knows beforehand that it will. */
const conditions = {
  'vylo/register.ts': hasVylo,
  'chat.ts': isLoggedIn,
  'vylo/inChat.ts': `${isLoggedIn} && ${hasVylo}`,
}

const add = `const add = (link, onload) =>
  document.head.append(Object.assign(document.createElement('link'), { crossOrigin: '', onload }, link))`

/**
 * A browser with a stored login will need `chat.ts`, so the page asks for it without waiting for `main.ts` to run, and
 * likewise for the organisation layer. Its style sheet goes first, and its scripts once that has arrived: on a slow line
 * they would hold up `main.ts`, and with it the connection to the server.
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
        const scripts = [...needed].map(({ fileName }) => ({ rel: 'modulepreload', href: fileName }))
        const [href] = [...needed].flatMap(({ viteMetadata }) => [...(viteMetadata?.importedCss ?? [])])
        const addScripts = `for (const link of ${JSON.stringify(scripts)}) add(link)`
        const style = JSON.stringify({ rel: 'preload', as: 'style', href })
        return `if (${condition}) ${href ? `add(${style}, () => { ${addScripts} })` : addScripts}`
      })
      // A browser that denies its storage throws at its name.
      const script = `try {\n${add}\n${lines.join('\n')}\n} catch {}`
      return lines.length > 0 ? [{ tag: 'script', children: script, injectTo: 'body' }] : undefined
    },
  },
})
