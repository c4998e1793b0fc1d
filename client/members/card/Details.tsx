import { For, type JSX, onCleanup, Show } from 'solid-js'
import { Roles } from '../../foundation/data/collections'
import type { UserRecord } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { ReactiveVar } from '../../platform/reactivity'
import { Icon } from '../../shell/look/Icon'
import { rolesOf } from '../userActions'
import { customFieldRows, linkedAccounts, localTime } from './userDetails'

const Row = (props: { label: string; children: JSX.Element }) => (
  <div>
    <dt>{props.label}</dt>
    <dd>{props.children}</dd>
  </div>
)

/** The server sends these dates as texts. */
const dateText = (date: Date | undefined) => date && DateFormat.formatDateAndTime(new Date(date))

/** What only those may see who hold the permission for it. */
const Contact = (props: { user: UserRecord }) => (
  <>
    <Show when={props.user.emails}>
      <Row label={t('Email')}>
        <For each={props.user.emails}>
          {({ address, verified }) => (
            <span class="pn-user-details__address">
              <a href={`mailto:${encodeURIComponent(address).replace('%40', '@')}`}>{address}</a>
              <Show when={verified}>
                <span role="img" aria-label={t('Verified')} title={t('Verified')}>
                  <Icon name="checkmark-circled" />
                </span>
              </Show>
            </span>
          )}
        </For>
      </Row>
    </Show>
    <Show when={props.user.phone}>
      <Row label={t('Phone_number')}>
        <For each={props.user.phone}>
          {({ phoneNumber }) => (
            <a class="pn-user-details__address" href={`tel:${phoneNumber}`}>
              {phoneNumber}
            </a>
          )}
        </For>
      </Row>
    </Show>
    <Show when={props.user.createdAt}>
      <Row label={t('Created_at')}>{dateText(props.user.createdAt)}</Row>
      <Row label={t('Last_login')}>{dateText(props.user.lastLogin)}</Row>
    </Show>
    <Show when={settings.get('Accounts_ManuallyApproveNewUsers') && props.user.active === false && props.user.reason}>
      <Row label={t('Reason_To_Join')}>{props.user.reason}</Row>
    </Show>
  </>
)

export const Details = (props: { user: UserRecord; rid?: string }) => {
  const now = new ReactiveVar(new Date())
  const clock = setInterval(() => now.set(new Date()), 30_000)
  onCleanup(() => clearInterval(clock))
  const roles = () => rolesOf(props.user._id, props.rid)
  return (
    <dl class="pn-user-details">
      <Show when={roles().length > 0}>
        <Row label={t('Roles')}>
          <For each={roles().flatMap((role) => Roles.findOne(role)?.description || [])}>
            {(description) => (
              <span class="pn-label" title={description}>
                {description}
              </span>
            )}
          </For>
        </Row>
      </Show>
      <Show when={hasPermission('view-full-other-user-info')}>
        <Contact user={props.user} />
      </Show>
      <Show when={typeof props.user.utcOffset === 'number'}>
        <Row label={t('Timezone')}>{localTime(now.get(), props.user.utcOffset!)}</Row>
      </Show>
      <For each={customFieldRows(props.user)}>
        {({ label, value }) => (
          <Row label={label}>
            <bdi>{value}</bdi>
          </Row>
        )}
      </For>
      <For each={linkedAccounts(props.user)}>
        {({ label, text, link }) => (
          <Row label={label}>
            <Show when={link} fallback={text}>
              <a href={link} target="_blank" rel="noopener noreferrer">
                {text}
              </a>
            </Show>
          </Row>
        )}
      </For>
    </dl>
  )
}
