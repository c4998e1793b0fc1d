import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** Debian keeps servers out of the PATH of most users. */
const folders = [...(process.env.PATH ?? '').split(delimiter), '/usr/sbin']

/** The first of these programs that is installed. */
export const findProgram = (...names: string[]) =>
  names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file))
