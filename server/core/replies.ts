import type { IncomingHttpHeaders, OutgoingHttpHeaders } from 'node:http'
import mime from 'mime'

export interface Reply {
  status?: number
  headers?: OutgoingHttpHeaders
  body?: string | Buffer
}

/** An uploaded or sample file, held in memory. */
export interface StoredFile {
  name: string
  type: string
  bytes: Buffer
}

export const mediaType = (fileName: string) => {
  const type = mime.getType(fileName) ?? 'application/octet-stream'
  return /^text\/|json$/.test(type) ? `${type}; charset=utf-8` : type
}

/** The bytes of a file that was imported as a `data:` address. */
export const inlined = (address: string) => Buffer.from(address.split(',')[1], 'base64')

/** Takes the media type from a file name or an extension. */
export const content = (fileName: string, body: string | Buffer, headers?: OutgoingHttpHeaders): Reply => ({
  headers: { 'content-type': mediaType(fileName), ...headers },
  body,
})

export const json = (value: unknown, status = 200): Reply => ({ ...content('json', JSON.stringify(value)), status })

export const html = (page: string) => content('html', page)

export const redirect = (location: string): Reply => ({ status: 302, headers: { location } })

/** Also answers range requests, which players need to seek. A page among the files can neither run scripts nor send forms. */
export const fileReply = ({ type, bytes }: StoredFile, request: { headers: IncomingHttpHeaders }): Reply => {
  const headers = {
    'content-type': type,
    'accept-ranges': 'bytes',
    'x-content-type-options': 'nosniff',
    'content-security-policy': `script-src 'none'${/html|[/+]xml|\/xsl|multipart/i.test(type) ? '; sandbox' : ''}`,
  }
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '') ?? []
  if (!from) return { headers, body: bytes }
  const start = Number(from)
  const end = Math.min(to ? Number(to) : Number.POSITIVE_INFINITY, bytes.length - 1)
  if (start > end) return { status: 416, headers: { 'content-range': `bytes */${bytes.length}` } }
  return {
    status: 206,
    headers: { ...headers, 'content-range': `bytes ${start}-${end}/${bytes.length}` },
    body: bytes.subarray(start, end + 1),
  }
}

/** Ends a sign-in at an outside service that the stand-in plays. */
export const signedInPage = () =>
  html('<!doctype html><title>Signed in</title><p>You are signed in. Close this window to go on.')
