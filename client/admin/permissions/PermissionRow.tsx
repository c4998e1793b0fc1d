/*
 * Draws one permission as a table row with a checkbox for each role. A click shows at once: it is
 * kept in `ahead`, which covers the stored record until the server has answered and the record
 * agrees. A refusal or a declined question drops the click, and the box falls back to what is
 * stored.
 */
import { Key } from '@solid-primitives/keyed'
import type { PermissionRecord, RoleRecord } from '../../foundation/data/records'
import { hasText, t } from '../../foundation/language/texts'
import { hasRole } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { call } from '../../shell/call'
import { confirm } from '../../shell/overlays/confirm'
import { labelOf } from '../settings/labels'

/**
 * A setting's label is its path, as in 'Group > Section > Setting', and a missing group or section
 * is left out together with its separator. Without a `settingId` the record's own id is used.
 */
export const permissionLabel = ({ _id, level, group, section, settingId = _id }: PermissionRecord) => {
  if (level !== 'settings') return labelOf(_id)
  return [group && labelOf(group), section && labelOf(section), labelOf(settingId, section, group)]
    .filter(Boolean)
    .join(' > ')
}

export const PermissionRow = (props: { permission: PermissionRecord; roles: RoleRecord[] }) => {
  const label = computed(() => permissionLabel(props.permission))
  const description = () => `${props.permission._id}_description`

  /** By role, the clicks that show already although the record doesn't yet. A refusal takes one back. */
  const ahead = new ReactiveVar<Record<string, { granted: boolean; answered?: boolean } | undefined>>({})
  // Called without a click it clears the role's entry, so that `isShown` reads the record again.
  const setAhead = (role: string, click?: { granted: boolean; answered?: boolean }) =>
    ahead.set({ ...ahead.get(), [role]: click })
  const isStored = (role: string) => props.permission.roles?.includes(role) ?? false

  // The answer and the changed record arrive in either order.
  autorun(() => {
    // Dropping the click at the answer alone would make the box jump back until the record
    // changes. So a granted click stays until `roles` contains the role. Clearing an entry reruns
    // this block, which then finds nothing left to clear for it.
    for (const [role, click] of Object.entries(ahead.get())) {
      if (click?.answered && click.granted === isStored(role)) setAhead(role)
    }
  })

  const isShown = (role: string) => ahead.get()[role]?.granted ?? isStored(role)

  // True if this is the only role shown as granted that the user holds. With roles A and B, both
  // granted but only A held, it is true for A. It must be asked before `setAhead`, as an unticked
  // role no longer counts.
  const isLastOwn = (role: string) => {
    const own = props.roles.filter(({ _id }) => isShown(_id) && hasRole(accounts.userId() ?? '', _id))
    return own.length === 1 && own[0]._id === role
  }

  const toggle = async (role: string, granted: boolean) => {
    const click = { granted }
    // Nobody could give it back here.
    const locksOut = !granted && props.permission._id === 'access-permissions' && isLastOwn(role)
    // Comes before the question, so the box shows the click while the dialog is open.
    setAhead(role, click)
    if (locksOut && !(await confirm({ text: `${label()}: ${role}\n${t('You_would_lose_this_page')}` })))
      return setAhead(role)
    const method = granted ? 'authorization:addPermissionToRole' : 'authorization:removeRoleFromPermission'
    // A failed call becomes `undefined`, which clears the click below instead of throwing.
    const outcome = await call(method, props.permission._id, role).then(
      () => ({ granted, answered: true }),
      () => undefined,
    )
    // Each click is its own object. If the same box was clicked again meanwhile, `ahead` holds the
    // newer one, and this older answer must not overwrite it.
    if (ahead.get()[role] === click) setAhead(role, outcome)
  }

  return (
    <tr>
      <th scope="row" title={hasText(description()) ? t(description()) : undefined}>
        {label()}
        <span class="pn-table-subject">
          <bdi>[ID: {props.permission._id}]</bdi>
        </span>
      </th>
      <Key each={props.roles} by="_id">
        {(role) => (
          <td>
            <input
              type="checkbox"
              class="role-permission"
              aria-label={`${label()}: ${role()._id}`}
              data-role={role()._id}
              data-permission={props.permission._id}
              checked={isShown(role()._id)}
              onChange={(event) => toggle(role()._id, event.currentTarget.checked)}
            />
          </td>
        )}
      </Key>
    </tr>
  )
}
