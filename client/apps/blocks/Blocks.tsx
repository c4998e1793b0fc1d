/*
 * Draws the blocks of a message and passes the actions in them through the context to
 * `triggerBlockAction`, with the room and the message added.
 */
import { fillSlot } from '../../platform/templates'
import { UIKitIncomingInteractionContainerType } from '../protocol'
import { triggerBlockAction } from './ActionManager'
import { kitContext, type Report } from './kitContext'
import type { Block } from './model'
import { UiKitMessage } from './renderer'

/** The blocks of a message. All of them belong to the app that the first one names. */
fillSlot('Blocks', {
  setup: (data) => {
    const blocks = () => data.blocks as Block[] | undefined
    // The fields after the spread win, so an `appId` in the report gives way to that of the first
    // block.
    const action = (report: Report) =>
      triggerBlockAction({
        ...report,
        appId: blocks()?.[0]?.appId,
        rid: data.rid,
        mid: data.mid,
        container: { type: UIKitIncomingInteractionContainerType.MESSAGE, id: data.mid },
      })
    return { blocks, action }
  },
  view: ({ blocks, action }) => (
    <div class="js-block-wrapper">
      <kitContext.Provider value={{ action }}>
        <UiKitMessage blocks={blocks()} />
      </kitContext.Provider>
    </div>
  ),
})
