/*
 * Collects facts about the package, the machine and the current commit while the build's
 * configuration is read, and puts them into the code as a constant. The git helper turns a failing
 * command into empty text, so a build works without a repository.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import os from 'node:os'
import type { Plugin } from 'vite'
import type { BuildInfo } from '../client/foundation/Info.ts'

/** Empty outside a repository, or if the commit has no tag. */
const git = (...args: string[]) => {
  try {
    return execFileSync('git', args, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim()
  } catch {
    return ''
  }
}

const describeBuild = (): BuildInfo => {
  const { version } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'))
  // The format prints four lines, one for each name. If git fails, hash is empty and the other
  // three are undefined, which JSON.stringify leaves out.
  const [hash, date, author, subject] = git('log', '-1', '--format=%H%n%ad%n%an%n%s').split('\n')
  return {
    version,
    marketplaceApiVersion: '1.12.0',
    build: {
      date: new Date().toISOString(),
      nodeVersion: process.version,
      arch: process.arch,
      platform: process.platform,
      osRelease: os.release(),
      totalMemory: os.totalmem(),
      freeMemory: os.freemem(),
      cpus: os.cpus().length,
    },
    commit: {
      hash,
      date,
      author,
      subject,
      tag: git('describe', '--tags', '--abbrev=0'),
      branch: git('rev-parse', '--abbrev-ref', 'HEAD'),
    },
  }
}

/** Writes the record of this build into `client/foundation/Info.ts`. */
export const buildInfo = (): Plugin => ({
  name: 'build-info',
  // Vite replaces the identifier BUILD_INFO in the sources with this JSON text.
  config: () => ({ define: { BUILD_INFO: JSON.stringify(describeBuild()) } }),
})
