import { config } from '../config'

const isOn = config.APP_ENV !== 'local' && Boolean(config.ERROR_REPORTER_ENDPOINT)

/** Sends an error or a message to the reporting service. The library for it loads with the first report. */
export const report = (problem: Error | string) => {
  if (isOn) import('./reporter').then(({ send }) => send(problem)).catch(console.warn)
}

/** What isn't an error may be any record, a message too, so only its kind is reported. */
const asError = (thrown: unknown) =>
  thrown instanceof Error ? thrown : new Error(typeof thrown === 'string' ? thrown : `Thrown: ${typeof thrown}`)

/** Errors in hooks, computations and timers arrive here too, through `reportError`. */
export const reportUncaughtErrors = () => {
  addEventListener('error', ({ error, message }) => report(asError(error ?? message)))
  addEventListener('unhandledrejection', ({ reason }) => report(asError(reason)))
}
