import { createContext, createEffect, createMemo, createSignal, on, useContext } from 'solid-js'
import { handleError } from '../../shell/errors'
import type { BlockElement, Value } from './model'

/** Where an element stands: beside a section's text, in a row of actions, in a context line or in an input block. */
export const BLOCK_CONTEXT = { SECTION: 'section', ACTION: 'action', CONTEXT: 'context', FORM: 'form' } as const

export interface ElementProps {
  element: BlockElement
  context: (typeof BLOCK_CONTEXT)[keyof typeof BLOCK_CONTEXT]
  /** Of an input block. */
  label?: string
  id?: string
}

export type Report = Pick<BlockElement, 'actionId' | 'appId' | 'blockId'> & { value?: Value }

/** What a message or a dialog offers to the controls in it. Only a dialog has fields. */
interface Surface {
  action(report: Report): Promise<unknown>
  state?(report: Report): void
  fieldValue?(actionId?: string): Value | undefined
  fieldError?(actionId?: string): string | undefined
}

export const kitContext = createContext<Surface>({ action: async () => {} })

/** Ties a control to its surface. A field's value is kept there; any other control's goes to the app at once. */
export const useBlockContext = (props: ElementProps) => {
  const surface = useContext(kitContext)
  const isField = props.context === BLOCK_CONTEXT.FORM
  const [running, setRunning] = createSignal(0)
  const initialValue = createMemo(() => props.element.initialValue, undefined, {
    equals: (a, b) => String(a) === String(b),
  })
  const [chosen, setChosen] = createSignal(initialValue())
  createEffect(on(initialValue, (value) => setChosen(value), { defer: true }))

  const act = async (report: Report) => {
    const before = chosen()
    setChosen(report.value)
    setRunning((count) => count + 1)
    try {
      await surface.action(report)
    } catch (error) {
      setChosen(before)
      handleError(error)
    } finally {
      setRunning((count) => count - 1)
    }
  }

  return {
    loading: () => running() > 0,
    value: () => (isField ? surface.fieldValue?.(props.element.actionId) : chosen()),
    error: () => surface.fieldError?.(props.element.actionId),
    report(value?: Value) {
      const { actionId, appId, blockId } = props.element
      const report = { actionId, appId, blockId, value }
      if (isField) surface.state?.(report)
      else act(report)
    },
  }
}
