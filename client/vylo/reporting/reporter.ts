import { captureException, captureMessage, type ErrorEvent, init } from '@sentry/browser'
import { ownUser } from '../../foundation/data/collections'
import { accounts } from '../../platform/accounts'
import { config } from '../config'

/** Errors quote the text that they failed on, and addresses may hold tokens in their query. */
const withoutSecrets = (text: string | undefined) =>
  text
    ?.replace(/["`].*["`]/s, '"…"')
    .replace(/\?\S+/g, '')
    .replace(/[\w-]{40,}/g, '…')

const clean = (event: ErrorEvent) => {
  for (const exception of event.exception?.values ?? []) {
    exception.value = withoutSecrets(exception.value)
    for (const frame of exception.stacktrace?.frames ?? []) frame.filename = frame.filename?.split('?')[0]
  }
  return event
}

init({
  dsn: config.ERROR_REPORTER_ENDPOINT,
  debug: config.APP_ENV !== 'production',
  environment: config.APP_ENV,
  release: `vylo@${config.APP_RELEASE}`,
  // They would record the console, requests, clicks and the page's address.
  defaultIntegrations: false,
  beforeSend: clean,
})

export const send = (problem: Error | string) => {
  const id = accounts.userId()
  const context = {
    tags: { 'cvp:platform': 'browser' },
    user: id ? { id, email: ownUser()?.emails?.[0]?.address } : {},
  }
  if (problem instanceof Error) captureException(problem, context)
  else captureMessage(problem, context)
}
