import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { hasAtLeastOnePermission, type OneOrMore, type Permission } from '../../foundation/users/permissions'

/** Shows its content if the user has one of the permissions. */
export const RequiresPermission = (props: {
  permission: OneOrMore<Permission>
  otherwise?: JSX.Element
  children: JSX.Element
}) => (
  <Show when={hasAtLeastOnePermission(props.permission)} fallback={props.otherwise ?? t('Not_found_or_not_allowed')}>
    {props.children}
  </Show>
)
