import { router } from '../platform/router'
import { Icon } from '../shell/look/Icon'
import './backLink.css'

/** Leads from a page's header back to its list. */
export const BackLink = (props: { route: string; params?: Record<string, string>; text: string }) => (
  <a class="pn-button back-link" aria-label={props.text} href={router.path(props.route, props.params)}>
    <Icon name="back" />
    <span>{props.text}</span>
  </a>
)
