/*
 * Lays out the facts about one user as rows: roles, contact data, local time, custom fields and
 * linked accounts. `Details` checks for each kind whether there is something to show and leaves
 * what needs the permission `view-full-other-user-info` to `Contact`. The texts for local time,
 * custom fields and accounts come ready from `userDetails`. The one state held here is a clock,
 * which lives as long as the component does.
 */
import { For, onCleanup, Show } from 'solid-js'
import { Roles } from '../../foundation/data/collections'
import type { UserRecord } from '../../foundation/data/records'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { ReactiveVar } from '../../platform/reactivity'
import { EmailAddress, Fact, Facts } from '../../shell/widgets/Facts'
import { rolesOf } from '../userActions'
import { customFieldRows, linkedAccounts, localTime } from './userDetails'

/** The server sends these dates as texts. */
const dateText = (date?: Date | string) => date && DateFormat.formatDateAndTime(new Date(date))

/** What only those may see who hold the permission for it. */
const Contact = (props: { user: UserRecord }) => (
  <>
    <Show when={props.user.emails}>
      <Fact label={t('Email')}>
        <For each={props.user.emails}>{(email) => <EmailAddress {...email} />}</For>
      </Fact>
    </Show>
    <Show when={props.user.phone}>
      <Fact label={t('Phone_number')}>
        <For each={props.user.phone}>
          {({ phoneNumber }) => (
            <p>
              <a href={`tel:${phoneNumber}`} dir="ltr">
                {phoneNumber}
              </a>
            </p>
          )}
        </For>
      </Fact>
    </Show>
    <Show when={props.user.createdAt}>
      <Fact label={t('Created_at')}>{dateText(props.user.createdAt)}</Fact>
      <Fact label={t('Last_login')} when={dateText(props.user.lastLogin)} />
    </Show>
    <Show when={settings.get('Accounts_ManuallyApproveNewUsers') && props.user.active === false && props.user.reason}>
      <Fact label={t('Reason_To_Join')}>{props.user.reason}</Fact>
    </Show>
  </>
)

/**
 * Roles arrive as ids and are looked up in `Roles`; one without a record or a description gives an
 * empty array, which `flatMap` drops instead of drawing a blank chip. The offset is tested with
 * `typeof`, since a user at UTC has 0, which is falsy but still needs a row.
 */
export const Details = (props: { user: UserRecord; rid?: string }) => {
  const now = new ReactiveVar(new Date())
  // The view reads `now`, so each tick redraws the time; the minute shown lags by about 30 seconds
  // at most.
  const clock = setInterval(() => now.set(new Date()), 30_000)
  // An interval goes on after the component is gone unless it is stopped.
  onCleanup(() => clearInterval(clock))
  // A function, so that the rows follow a change of user or room.
  const roles = () => rolesOf(props.user._id, props.rid)
  return (
    <Facts>
      <Show when={roles().length > 0}>
        <Fact label={t('Roles')}>
          <div class="pn-chips">
            <For each={roles().flatMap((role) => Roles.findOne(role)?.description || [])}>
              {(description) => (
                <span class="pn-label" title={description}>
                  {description}
                </span>
              )}
            </For>
          </div>
        </Fact>
      </Show>
      <Show when={hasPermission('view-full-other-user-info')}>
        <Contact user={props.user} />
      </Show>
      <Show when={typeof props.user.utcOffset === 'number'}>
        <Fact label={t('Timezone')}>{localTime(now.get(), props.user.utcOffset!)}</Fact>
      </Show>
      <For each={customFieldRows(props.user)}>{({ label, value }) => <Fact label={label} when={value} />}</For>
      <For each={linkedAccounts(props.user)}>
        {({ label, text, link }) => (
          <Fact label={label}>
            <Show when={link} fallback={text}>
              <a href={link} target="_blank" rel="noopener noreferrer">
                {text}
              </a>
            </Show>
          </Fact>
        )}
      </For>
    </Facts>
  )
}
