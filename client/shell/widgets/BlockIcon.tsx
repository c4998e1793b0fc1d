import { template } from '../../platform/templates'
import { Icon } from '../look/Icon'
import { modified } from '../modified'

/** An icon as a part of some block, whose styles may go by the icon. */
export const BlockIcon = template('icon', {
  view: (_, data: { icon: string; block?: string; classes?: string }) => (
    <Icon
      name={data.icon}
      class={`${data.block ? modified(data.block, data.icon) : ''} ${data.classes ?? ''}`.trim()}
    />
  ),
})
