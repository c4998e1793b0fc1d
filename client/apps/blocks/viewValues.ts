import { createSignal } from 'solid-js'
import { checkBlocks } from './checks'
import type { Report } from './kitContext'
import type { Block, BlockElement, ViewState } from './model'

/** The values of an open dialog, by action id. They outlast the updates of its view. */
export const createViewValues = () => {
  const [values, setValues] = createSignal(new Map<string, Pick<Report, 'blockId' | 'value'>>())

  const get = (actionId = '') => values().get(actionId)?.value
  const set = ({ actionId = '', blockId, value }: Report) =>
    void setValues((before) => new Map(before).set(actionId, { blockId, value }))

  return {
    get,
    set,

    /** Takes the initial values of new controls. One that has a value keeps it, under the block that it is in now. */
    seed(blocks: Block[] | undefined) {
      for (const { blockId, element, elements = [] } of checkBlocks(blocks)) {
        for (const { actionId, initialValue } of (element ? [element] : elements) as BlockElement[]) {
          const value = get(actionId) ?? initialValue
          if (value !== undefined) set({ actionId, blockId, value })
        }
      }
    },

    state(): ViewState {
      const blocks = new Map<string, ViewState[string]>()
      for (const [actionId, { blockId = 'default', value }] of values()) {
        blocks.set(blockId, { ...blocks.get(blockId), [actionId]: value })
      }
      return Object.fromEntries(blocks)
    },
  }
}
