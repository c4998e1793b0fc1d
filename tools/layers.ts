import { posix } from 'node:path'

/** A row imports only from the rows above it, and the folders of one row not from each other. */
export const rows = [
  ['client/platform', 'kit'],
  ['client/foundation'],
  ['client/shell'],
  ['client/rooms'],
  ['client/messages'],
  ['client/sidebar', 'client/sign-in', 'client/files', 'client/calls', 'client/notifications'],
  [
    'client/browse',
    'client/account',
    'client/members',
    'client/room-settings',
    'client/threads',
    'client/message-lists',
    'client/search',
  ],
  ['client/encryption', 'client/translation', 'client/admin'],
  ['client/apps', 'client/integrations', 'client/customer-service'],
  ['client/vylo'],
  // The files directly in `client` are the entry points.
  ['client', 'widget'],
  ['server'],
  ['tools'],
  ['testing'],
]

/** All that the widget may import from the client. These modules import nothing but each other. */
const sharedWithWidget = [
  ...['checks', 'composing', 'doubleClicks', 'drawings', 'ejson', 'heavyTexts', 'host', 'keepFocus'].map(
    (name) => `client/platform/${name}`,
  ),
  ...['ownDrag', 'pauses', 'timing', 'translatedTexts', 'upgrades'].map((name) => `client/platform/${name}`),
  ...['emojiByName', 'replaceNames'].map((name) => `client/messages/emoji/${name}`),
]

const rowOf = new Map(rows.flatMap((folders, row) => folders.map((folder) => [folder, row])))

const folderOf = (path: string) => {
  const [top, second, third] = path.split('/')
  return top === 'client' && third ? `${top}/${second}` : top
}

const isShared = (path: string) => sharedWithWidget.includes(path.replace(/\.ts$/, ''))

/** Static, dynamic and type imports, re-exports, extended modules, globs and a stylesheet's imports. */
const importPattern =
  /\b(?:from|import|module|import\.meta\.glob)\s*\(?\s*['"`]((?:\.\.?\/|@parlonet\/quenra)[^'"`?]*)/g

const importsOf = (path: string, source: string) =>
  Array.from(source.matchAll(importPattern), ([, name]) =>
    name.startsWith('.') ? posix.join(posix.dirname(path), name) : 'kit',
  )

const objection = (path: string, target: string) => {
  const [from, to] = [folderOf(path), folderOf(target)]
  if (isShared(path)) return !isShared(target) && 'what the widget shares imports only what is shared too'
  if (from === to || !rowOf.has(to)) return
  if (from === 'widget') return !isShared(target) && 'the widget shares only the modules listed in tools/layers.ts'
  if (rowOf.get(to)! >= rowOf.get(from)!) return `${from} must not know ${to}: announce, and let ${to} listen`
}

/** What is wrong with the place of a file or with its imports. Tests and the build's configuration may import anything. */
export const layerFaults = (path: string, source: string) => {
  if (!rowOf.has(folderOf(path))) return [`${folderOf(path)} has no row in tools/layers.ts`]
  if (/\.(test|journey|bench|config)\.tsx?$/.test(path)) return []
  return importsOf(path, source).flatMap((target) => {
    const reason = objection(path, target)
    return reason ? [`${path} imports ${target}, but ${reason}`] : []
  })
}
