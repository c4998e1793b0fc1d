import { existsSync, readdirSync, readFileSync } from 'node:fs'
import type { Plugin, Rollup } from 'vite'

const remarks: Record<string, string> = {
  '@breezystack/lamejs': `It encodes voice messages. It is used unchanged, and only in assets/mp3-realtime-worker-*.js, which runs as a worker of its
own and may be replaced by any build that answers the same messages. Its source is the npm package of that name.`,
}

const packageFolder = /node_modules\/(?:.*\/node_modules\/)?(?:@[^/]+\/)?[^/]+/

/** What a package asks to be told of it, and the text of its licence. */
const noticeOf = (folder: string) => {
  const { name, license, author } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'))
  const own = readdirSync(folder).filter((file) => /^(licen[cs]e|notice|copying)/i.test(file))
  const texts = own.map((file) => readFileSync(`${folder}/${file}`, 'utf8').trim())
  if (own.length === 0) texts.push(`Copyright (c) ${author?.name ?? author}`)
  // Some packages come without the text of their licence.
  const known = `tools/licences/${license}.txt`
  if ((own.length === 0 || license !== 'MIT') && existsSync(known)) texts.push(readFileSync(known, 'utf8').trim())
  return { name, text: [remarks[name], ...texts].filter(Boolean).join('\n\n') }
}

/**
 * Writes `notices.txt`: the notices of all packages that a build holds, as their licences ask. `others` are those that
 * it takes drawings or data from. Workers are bundled apart, before the rest, and need `ofWorkers` among their plugins.
 */
export const notices = (...others: string[]) => {
  const folders = new Set(others.map((name) => `node_modules/${name}`))

  const collect = (bundle: Rollup.OutputBundle) => {
    const sources = Object.values(bundle).flatMap((file) =>
      file.type === 'chunk' ? file.moduleIds : file.originalFileNames,
    )
    for (const source of sources) {
      const [folder] = packageFolder.exec(source) ?? []
      if (folder) folders.add(folder)
    }
  }

  const write = () => {
    const names = new Map<string, Set<string>>()
    for (const { name, text } of [...folders].sort().map(noticeOf)) {
      names.set(text, (names.get(text) ?? new Set()).add(name))
    }
    const parts = [...names].map(([text, names]) => `${[...names].join(', ')}\n\n${text}\n`)
    return parts.join(`\n${'-'.repeat(80)}\n\n`)
  }

  const ofWorkers: Plugin = { name: 'notices-of-workers', generateBundle: (_options, bundle) => collect(bundle) }
  const ofAll: Plugin = {
    name: 'notices',
    generateBundle(_options, bundle) {
      collect(bundle)
      this.emitFile({ type: 'asset', fileName: 'notices.txt', source: write() })
    },
  }
  return { ofWorkers, ofAll }
}
