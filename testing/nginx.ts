/*
 * Tries out the shipped nginx configuration in front of a test's server. Its text is adapted by
 * plain replacements, included in a small main configuration and written to a temporary folder
 * with a link to the build. nginx then runs as a child process on free ports, and the caller gets
 * the addresses once the site answers. Process and folder go when the test ends.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir, userInfo } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, onTestFinished } from 'vitest'
import { findProgram } from '../tools/programs'
import { freePort } from './freePort'

export const nginx = findProgram('nginx')

/** What `docs/nginx.conf` tells its reader to change. */
const changed = (lines: string, changes: Record<string, string>) =>
  Object.entries(changes).reduce((text, [from, to]) => {
    // replace would leave the text as it is if the line were missing, so a changed configuration
    // file fails here instead of going unnoticed.
    expect(text).toContain(from)
    // Replaces the first occurrence only. The function keeps a $ in the new text from being read
    // as a replacement pattern.
    return text.replace(from, () => to)
  }, lines)

/**
 * The order counts: the active rewrite is commented out before the others are put in, as those
 * then begin with the same text. With the prefix /x, the second last entry yields "rewrite ^/x$
 * /x/;" if a semicolon follows in the file.
 */
const underPrefix = (prefix: string, serverPrefix: string) => ({
  ...(serverPrefix ? {} : { '    # ~^/chat': `    ~^${prefix}` }),
  '    rewrite ': '    # rewrite ',
  '    # rewrite ^/chat$ /chat/': `    rewrite ^${prefix}$ ${prefix}/`,
  '    # rewrite ^(?<prefix>/chat)': `    rewrite ^(?<prefix>${prefix})`,
})

/**
 * Debian's nginx with the configuration that we ship, until the test ends. It serves the build, and for the rest asks
 * the server at `serverPort`. Beside it runs a server of nothing but files, as a phone app has it for its own pages.
 */
export const startNginx = async (serverPort: number, prefix = '', serverPrefix = prefix) => {
  const folder = mkdtempSync(join(tmpdir(), 'nginx-'))
  symlinkSync(resolve('dist'), join(folder, 'parlonet'))
  const [port, appPort] = [await freePort(), await freePort()]
  const app = `http://localhost:${appPort}`
  const site = changed(readFileSync('docs/nginx.conf', 'utf8'), {
    '127.0.0.1:3000': `127.0.0.1:${serverPort}`,
    'https://localhost ': `${app} `,
    'listen 80;': `listen ${port};`,
    'listen [::]:80;': '',
    'root /var/www;': `root ${folder};`,
    ...(prefix && underPrefix(prefix, serverPrefix)),
  })
  writeFileSync(join(folder, 'site.conf'), site)
  const places = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi']
  // With the daemon off, nginx stays the process that was spawned, so killing it and waiting for
  // its exit concern the server itself.
  const main = `
    daemon off;
    user ${userInfo().username};
    pid ${folder}/pid;
    error_log stderr crit;
    events {}
    http {
      include /etc/nginx/mime.types;
      default_type application/octet-stream;
      access_log off;
      ${places.map((place) => `${place}_temp_path ${folder}/${place};`).join('\n')}
      include site.conf;
      server {
        listen ${appPort};
        root ${folder}/parlonet;
        location / { try_files $uri /index.html =404; }
      }
    }`
  writeFileSync(join(folder, 'nginx.conf'), main)
  const server = spawn(nginx!, ['-e', 'stderr', '-c', join(folder, 'nginx.conf')], { stdio: 'inherit' })
  onTestFinished(async () => {
    server.kill()
    // nginx has its pid file and temporary files in the folder, which is therefore removed only
    // after the exit.
    await once(server, 'exit')
    rmSync(folder, { recursive: true })
  })
  const url = `http://localhost:${port}${prefix}`
  // fetch rejects as long as nothing listens. Any answer ends the wait, also one with an error
  // status.
  await expect.poll(() => fetch(url).catch(() => undefined)).toBeDefined()
  return { url, app }
}
