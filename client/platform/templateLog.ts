import { getConfig } from './config'

/** Whether the client was started with a switch that logs what templates do. */
export const traced = Boolean(getConfig('debug') || getConfig('debug-template'))

/** The switches, for use in the console: `Template.enableLogs(/^event:room\./)`. */
export const Template = {
  log: traced,
  logMatch: /.*/,

  enableLogs(match?: RegExp | boolean) {
    Template.log = match !== false
    Template.logMatch = match instanceof RegExp ? match : /.*/
    return match instanceof RegExp ? match : Template.log
  },
}

if (traced) Object.assign(window, { Template })

const write = (label: string, style: string, details: object) => {
  // Unlike `test`, `search` keeps no position between calls.
  if (Template.log && label.search(Template.logMatch) >= 0) console.log(`%c${label}`, `color: ${style}`, details)
}

const hooks = { created: ['onCreated', 'blue'], drawn: ['onRendered', 'green'], removed: ['onDestroyed', 'red'] }

export const traceHook = (scope: { name: string }, hook: keyof typeof hooks) => {
  const [kind, colour] = hooks[hook]
  write(`${kind}:${scope.name}.${hook}`, `${colour}; font-weight: bold`, { args: [], scope })
}

/** Returns a template's members, with functions that log each call. */
export const traceMembers = (scope: { name: string; members: object }) =>
  Object.fromEntries(
    Object.entries(scope.members).map(([key, member]) => [
      key,
      typeof member !== 'function'
        ? member
        : (...args: unknown[]) => {
            const result = member(...args)
            const [kind, colour] = args[0] instanceof Event ? ['event', 'green'] : ['helper', 'blue']
            write(`${kind}:${scope.name}.${key}`, colour, { args, scope, result })
            return result
          },
    ]),
  )
