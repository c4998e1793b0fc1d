import { shellQuote } from '../../platform/shellQuote'
import type { ApiExample } from '../records'

const entriesOf = (record: unknown) => (record instanceof Object ? Object.entries(record) : [])

const word = (text: string) => (/^[\w./:=-]+$/.test(text) ? text : shellQuote(text))

/** Within double quotes the shell still acts on some characters. */
const phrase = (text: string) => (/["$`\\!]/.test(text) ? shellQuote(text) : `"${text}"`)

/** An example command for an app's endpoint. The app wrote every part of it, so nothing reaches the shell unquoted. */
export const curl = ({
  url,
  method,
  params,
  query,
  headers,
  content,
}: ApiExample & { url: string; method?: string }) => {
  let address = url
  for (const [name, value] of entriesOf(params)) address = address.replace(`:${name}`, () => String(value))
  const pairs = entriesOf(query).map(([name, value]) => `${name}=${value}`)
  if (pairs.length > 0) address += `?${pairs.join('&')}`

  const sent = new Map(entriesOf(headers).map(([name, value]) => [name.toLowerCase(), value]))
  if (content instanceof Object && !sent.has('content-type')) sent.set('content-type', 'application/json')

  const lines = [`curl -X ${word((method || 'GET').toUpperCase())} ${word(address)}`]
  for (const [name, value] of sent) lines.push(`-H ${phrase(value ? `${name}: ${value}` : `${name};`)}`)
  if (content) {
    const body = content instanceof Object ? JSON.stringify(content) : String(content)
    // To --data-binary, a leading "@" names a local file to send.
    lines.push(`${body.startsWith('@') ? '--data-raw' : '--data-binary'} ${shellQuote(body)}`)
  }
  return lines.join(' \\\n    ')
}
