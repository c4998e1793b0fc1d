import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { install, load } from './build.mjs'

const run = (command, ...words) => spawnSync(command, words, { stdio: 'inherit' }).status === 0

await install()
const { chromium } = await load('tools/chromium.ts')

if (!chromium() && process.getuid?.() === 0) {
  run('apt-get', 'update')
  run('apt-get', 'install', '-y', 'chromium-headless-shell') || run('apt-get', 'install', '-y', 'chromium')
}
if (!chromium()) {
  console.error('The tests need Chromium: install it, or name its program in CHROMIUM.')
  process.exit(1)
}

const report = '.build/tests.json'
rmSync(report, { force: true })
// `npm test -- client/rooms` runs those tests and nothing else.
const chosen = process.argv.slice(2)
const checks = [
  chosen.length > 0 || run('npm', 'run', '--silent', 'check'),
  run('npx', 'vitest', 'run', '--reporter=dot', '--reporter=json', `--outputFile.json=${report}`, ...chosen),
]

const count = () => {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0 }
  }
}
const { numPassedTests: passed, numFailedTests } = count()
// A failure outside the tests, such as a type error, counts as one failed test.
const failed = numFailedTests || checks.filter((good) => !good).length
console.log(`${passed} passed, ${failed} failed`)
process.exitCode = failed > 0 ? 1 : 0
