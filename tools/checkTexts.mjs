/*
 * Prints each problem that the text check returns, and exits with 1 if there is any.
 */
import { load } from './build.mjs'

const { checkTexts } = await load('tools/texts/check.ts')
const problems = checkTexts()
for (const problem of problems) console.error(problem)
process.exitCode = problems.length > 0 ? 1 : 0
