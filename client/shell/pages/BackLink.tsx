import { type RouteName, router } from '../../platform/router'
import { Icon } from '../look/Icon'

/** The first child of a `Page` that was opened from a list: the line that leads back there. */
export const BackLink = (props: { route: RouteName; params?: Record<string, string>; text: string }) => (
  <div class="pn-back-link">
    <a href={router.path(props.route, props.params)}>
      <Icon name="back" />
      {props.text}
    </a>
  </div>
)
