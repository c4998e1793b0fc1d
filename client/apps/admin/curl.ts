import { withoutEndSlash } from '../../foundation/network/addresses'
import { shellQuote } from '../../platform/shellQuote'
import type { ApiExample } from '../records'
import { textOf } from './textOf'

const entriesOf = (record: unknown) =>
  Object.entries(record instanceof Object ? record : {}).map(([name, value]) => [name, textOf(value)])

const word = (text: string) => (/^[\w./:=-]+$/.test(text) ? text : shellQuote(text))

/** Within double quotes the shell still acts on some characters. */
const phrase = (text: string) => (/["$`\\!\p{Cc}]/u.test(text) ? shellQuote(text) : `"${text}"`)

/** To curl, a header that starts with "@" names a local file. */
const isHeaderName = (name: string) => /^[\w.-]+$/.test(name)

interface Request extends ApiExample {
  /** The server's address, which no parameter may change. */
  root: string
  path: string
  method?: string
}

/** An example command for an app's endpoint. The app wrote every part of it, so nothing reaches the shell unquoted. */
export const curl = ({ root, path, method, params, query, headers, content }: Request) => {
  const filled = entriesOf(params).reduce((text, [name, value]) => text.replace(`:${name}`, () => value), path)
  let address = `${withoutEndSlash(root)}/${filled.replace(/^\//, '')}`
  const pairs = entriesOf(query).map(([name, value]) => `${name}=${value}`)
  if (pairs.length > 0) address += `?${pairs.join('&')}`

  const sent = new Map(
    entriesOf(headers)
      .filter(([name]) => isHeaderName(name))
      .map(([name, value]) => [name.toLowerCase(), value]),
  )
  if (content instanceof Object && !sent.has('content-type')) sent.set('content-type', 'application/json')

  const lines = [`curl -X ${word((method || 'GET').toUpperCase())} ${word(address)}`]
  for (const [name, value] of sent) lines.push(`-H ${phrase(value ? `${name}: ${value}` : `${name};`)}`)
  if (content) {
    const body = textOf(content)
    // To --data-binary, a leading "@" names a local file to send.
    lines.push(`${body.startsWith('@') ? '--data-raw' : '--data-binary'} ${shellQuote(body)}`)
  }
  return lines.join(' \\\n    ')
}
