import { Button, type ButtonProps } from '@parlonet/quenra'
import { splitProps } from 'solid-js'
import { oneAtATime } from '../../platform/requests'
import { handleError } from '../../shell/errors'

/** A button that asks something of the server: it is off until the answer, and tells a failure. */
export const CallButton = (props: ButtonProps & { request: () => Promise<unknown> }) => {
  const [own, rest] = splitProps(props, ['request', 'disabled'])
  const call = oneAtATime(() => own.request().catch(handleError))
  return <Button {...rest} disabled={own.disabled || call.running()} onClick={() => call.run()} />
}
