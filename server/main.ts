/*
 * Starts the server from the command line and prints how to use it. The options are parsed and
 * turned into what startServer expects, then the hints, sign-in names and address are written to
 * the console. Any failure on the way, from a mistyped option to a taken port, rejects the promise
 * of start and ends in the one handler in main.
 */
import { posix } from 'node:path'
import { parseArgs } from 'node:util'
import { samplePassword } from './sample/users'
import { type Options, startServer } from './server'

const port = Number(process.env.PORT || 3000)

const offAtFirst = `
Off at first. Sign in as admin, choose Options > Administration, and switch on under Settings:
Encryption         End-to-end encryption; OTR for off-the-record conversations
Read receipts      Message > Read receipts (both switches)
Translation        Message > Automatic translation
Sharing a location Message > Previews (with any API key)
Links to issues    Message > Issue links
Files on a drive   WebDAV (ann has two drives)
Conferences        Video Conference > Jitsi or BigBlueButton
Live streams       LiveStream & Broadcasting
Message retention  Retention policy
Other servers      Federation
Guests             Accounts > Allow reading without an account
Other ways in      OAuth, CAS, SAML, LDAP, Crowd, Accounts > Iframe`

const start = async (fixed?: Options) => {
  // parseArgs is strict by default and throws on an option not listed here. As start is async,
  // that too reaches the handler in main.
  const { values: options } = parseArgs({
    options: {
      subscriptions: { type: 'string', default: '0' },
      messages: { type: 'string', default: '0' },
      empty: { type: 'boolean' },
      plain: { type: 'boolean' },
      faults: { type: 'boolean' },
      prefix: { type: 'string', default: '' },
    },
  })
  // The platform's users exist only in the sample.
  const vylo = !options.plain && !options.empty
  // Later entries win: fixed may override crowd and the parsed options, but not the port, the
  // prefix or the two counts, which arrive as strings and are converted here. The prefix "chat/"
  // becomes "/chat" and an empty one stays empty, so it never ends with a slash.
  const { url, server, hints } = await startServer({
    crowd: true,
    ...options,
    ...fixed,
    port,
    vylo,
    prefix: posix.join('/', options.prefix).replace(/\/$/, ''),
    subscriptions: Number(options.subscriptions),
    messages: Number(options.messages),
  })
  // Mail is printed instead of sent, so links and codes in it can be copied from the console.
  server.mail = (to, text) => console.log(`\nAn email to ${to}, which is not sent:\n${text}`)
  // The address comes last, where it is seen.
  if (options.empty) console.log('Nobody is there yet: the set-up wizard creates the administrator.')
  else {
    for (const hint of hints) console.log(hint)
    if (vylo) console.log('Without the layer  npm start -- --plain')
    console.log(offAtFirst)
    if (vylo) console.log('\nThis is Vylo, the layer for the users of Corvanta Pro, a business platform.')
    console.log('\nSign in as         ann, ben, cy, dee or eve, or as admin, the administrator')
    if (!vylo) {
      console.log('To choose a name   sign in as new@parlonet.example')
      console.log('To set a password  sign in as reset')
    }
    console.log(`The password is    ${samplePassword}`)
  }
  console.log(`\nParlonet runs at ${url}, on a stand-in server that forgets everything when it ends.`)
}

/** Starts the stand-in as the command line says. */
export const main = (fixed?: Options) =>
  start(fixed).catch(({ code, message }) => {
    // With port 3000 taken, the advice reads PORT=3001. Other errors show only their message,
    // without a stack.
    console.error(
      code === 'EADDRINUSE' ? `Port ${port} is taken: choose another, as in PORT=${port + 1} npm start` : message,
    )
    // Sets the code without forcing an exit, so pending output is still written.
    process.exitCode = 1
  })
