/*
 * Checks `layerFaults` with paths and sources given as strings, so the files named here need not
 * exist. The first table expects no fault, the second exactly one for each row.
 */
import { expect, test } from 'vitest'
import { layerFaults } from './layers'

// `./messages/b` within client/rooms resolves to client/rooms/messages/b, which still belongs to
// client/rooms. The test file may import from a later row.
test.each([
  ['client/rooms/list/a.ts', "import { b } from '../../shell/b'"],
  ['client/rooms/a.ts', "import { b } from './messages/b'"],
  ['client/rooms/a.test.ts', "import { b } from '../messages/b'"],
  ['client/admin/a.tsx', "import { Button } from '@parlonet/quenra'"],
  ['client/chat.ts', "import { b } from './vylo/b'"],
  ['widget/a.ts', "import { b } from '../client/platform/ejson'"],
  ['server/a.ts', "import type { B } from '../client/rooms/b'"],
])('%s may have %s', (path, source) => {
  expect(layerFaults(path, source)).toEqual([])
})

// Sidebar and sign-in share a row, which is enough for a fault. The last two sources are empty: a
// folder without a row is reported before any import is read, even for a test file.
test.each([
  ['client/shell/a.ts', "import {\n  b,\n} from '../rooms/b'"],
  ['client/shell/a.ts', "import type { B } from '../rooms/b'"],
  ['client/shell/a.ts', "export * from '../rooms/b'"],
  ['client/shell/a.ts', "import '../rooms/b.css'"],
  ['client/shell/a.ts', "const b = () => import(\n  '../rooms/b'\n)"],
  ['client/shell/a.ts', "declare module '../rooms/b' {}"],
  ['client/shell/a.css', '@import "../rooms/b.css";'],
  ['client/sidebar/a.ts', "import { b } from '../sign-in/b'"],
  ['client/vylo/a.ts', "import { b } from '../chat'"],
  ['client/main.ts', "import { b } from '../testing/b'"],
  ['client/platform/ejson.ts', "import { b } from './reactivity'"],
  ['kit/a.ts', "import { b } from '../client/platform/b'"],
  ['widget/a.ts', "import { b } from '../client/platform/router'"],
  ['widget/a.ts', "import { b } from '@parlonet/quenra'"],
  ['client/unlisted/a.test.ts', ''],
  ['unlisted/a.ts', ''],
])('%s must not have %j', (path, source) => {
  expect(layerFaults(path, source)).toHaveLength(1)
})
