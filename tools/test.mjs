/*
 * Installs what the tests need, runs the `check` script and then Vitest, and sums both up in one
 * line and the exit code. Missing programs for some journeys are reported as skipped, but without
 * Chromium nothing runs.
 */
import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { install, load } from './build.mjs'

const run = (command, ...words) => spawnSync(command, words, { stdio: 'inherit' }).status === 0

await install()
const { chromium } = await load('tools/chromium.ts')
const { findProgram } = await load('tools/programs.ts')

/** What some journeys use, and the Debian packages that it comes in. */
const needs = [
  { programs: ['nginx'], packages: ['nginx'], journeys: 'the journeys behind nginx' },
  { programs: ['WebKitWebDriver', 'Xvfb'], packages: ['webkit2gtk-driver', 'xvfb'], journeys: 'the journey in WebKit' },
]
const missing = () => needs.filter(({ programs }) => !programs.every((name) => findProgram(name)))

// apt-get needs root. `getuid` doesn't exist on Windows, hence the optional call.
if (process.getuid?.() === 0 && (!chromium() || missing().length > 0)) {
  const install = (...words) => run('apt-get', 'install', '-y', ...words)
  run('apt-get', 'update')
  if (!chromium()) install('chromium-headless-shell') || install('chromium')
  for (const { packages } of missing()) install('--no-install-recommends', ...packages)
}
if (!chromium()) {
  console.error('The tests need Chromium: install it, or name its program in CHROMIUM.')
  process.exit(1)
}

const report = '.build/tests.json'
// Otherwise `count` would read the figures of an earlier run if Vitest ended before writing its
// report.
rmSync(report, { force: true })
// `npm test -- client/rooms` runs only those tests.
const chosen = process.argv.slice(2)
const skipped = missing()
/**
 * The array runs each command even when one before it fails. In CI a skipped journey counts as a
 * failure.
 */
const checks = [
  !process.env.CI || skipped.length === 0,
  run('npm', 'run', '--silent', 'check'),
  run('npx', 'vitest', 'run', '--reporter=dot', '--reporter=json', `--outputFile.json=${report}`, ...chosen),
]

const count = () => {
  try {
    return JSON.parse(readFileSync(report, 'utf8'))
  } catch {
    return { numPassedTests: 0, numFailedTests: 0 }
  }
}
/**
 * Three failed tests give 3, without adding the failed Vitest run. With no failed test, the failed
 * checks are counted instead.
 */
const { numPassedTests: passed, numFailedTests } = count()
// A failure outside the tests, such as a type error, counts as one failed test.
const failed = numFailedTests || checks.filter((good) => !good).length
for (const { journeys, packages } of skipped) console.log(`Skipped ${journeys}: install ${packages.join(' and ')}`)
console.log(`${passed} passed, ${failed} failed`)
process.exitCode = failed > 0 ? 1 : 0
