import type { IconName } from '../../foundation/icons'
import { template } from '../../platform/templates'
import { blockClass } from '../look/blockClass'
import { Icon } from '../look/Icon'

/** An icon with a block's classes, so that the block can style it by icon name. */
export const BlockIcon = template('icon', {
  view: (_, data: { icon: IconName; block?: string; classes?: string }) => (
    <Icon
      name={data.icon}
      class={`${data.block ? blockClass(data.block, data.icon) : ''} ${data.classes ?? ''}`.trim()}
    />
  ),
})
