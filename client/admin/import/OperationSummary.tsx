/*
 * Draws one import as a box with its facts, its counters and its failures. The helpers from
 * `summary` turn the record into texts and lists, and `Entry` shows a value or leaves its row out.
 * Users and messages that failed go through `Failures`, which draws a long list piece by piece.
 * The caller's children, such as links to the next step, come last.
 */
import { For, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { Fact, Facts } from '../../shell/widgets/Facts'
import type { FailedMessage, ImportOperation } from './records'
import { hasFailed } from './steps'
import { failedUsers, fileName, formatError, hasErrors, statusText } from './summary'

/**
 * In the reader's own locale and time zone. A missing time is passed through, so that `Entry`
 * leaves the row out.
 */
const localTime = (time?: string) => time && new Date(time).toLocaleString()

/** Left out without a value. */
const Entry = (props: { label: string; value?: string | number; failed?: boolean }) => (
  <Fact label={props.label} when={props.value || props.value === 0}>
    <span classList={{ 'import-error': props.failed }}>{props.value}</span>
  </Fact>
)

/**
 * Either half of the record may be missing: what is there is still shown, and the remaining rows
 * are left out.
 */
const MessageFailure = (props: FailedMessage) => (
  <Facts>
    <Entry label={t('Message_Id')} value={props.msg?.id} />
    <Entry label={t('Message_UserId')} value={props.msg?.userId} />
    <Entry label={t('Message_Time')} value={localTime(props.msg?.ts)} />
    <Entry label={t('Error')} value={props.error?.error} failed />
    <Entry label={t('Message')} value={props.error?.message} failed />
    <Entry label={t('Method')} value={props.error?.details?.method} failed />
  </Facts>
)

/**
 * The number of entries drawn at first, and added with each step of scrolling.
 */
const batch = 100

/** Draws more entries as it is scrolled: a large import can leave tens of thousands. */
const Failures = <Item,>(props: { label: string; each?: Item[]; children: (item: Item) => JSX.Element }) => {
  // May grow beyond the length of the list, where `slice` just ends at the last entry.
  const drawn = new ReactiveVar(batch)
  // Draws on when no more than one visible height is left below, before the reader reaches the
  // end: in a box 300 high with 3000 of content, from a `scrollTop` of 2400.
  const drawMore = ({ scrollTop, scrollHeight, clientHeight }: Element) => {
    if (scrollTop + 2 * clientHeight >= scrollHeight) drawn.set(drawn.get() + batch)
  }
  // Without entries there is no box, and so no empty stop for the keyboard. `For` keeps the rows
  // already drawn, as the longer slice holds the same items.
  return (
    <Show when={props.each?.length}>
      <div
        class="import-failures"
        role="group"
        aria-label={props.label}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it
        tabIndex={0}
        onScroll={(event) => drawMore(event.currentTarget)}
      >
        <For each={props.each?.slice(0, drawn.get())}>{props.children}</For>
      </div>
    </Show>
  )
}

/** One import: what it was, how far it came, and what went wrong. */
export const OperationSummary = (props: { of: ImportOperation; children?: JSX.Element }) => (
  <article class="pn-box import-operation">
    <Facts>
      <Entry label={t('Import_Type')} value={`${props.of.type ?? ''} [${props.of.importerKey}]`} />
      <Entry label={t('Last_Updated')} value={localTime(props.of._updatedAt)} />
      <Entry
        label={props.of.valid ? t('Status') : t('Last_Status')}
        value={statusText(props.of)}
        failed={hasFailed(props.of.status)}
      />
      <Entry label={t('File')} value={fileName(props.of)} />
    </Facts>
    <Show when={props.of.count}>
      {(count) => (
        <>
          <h3>{t('Counters')}</h3>
          <Facts>
            <Entry label={t('Users')} value={count().users ?? 0} />
            <Entry label={t('Channels')} value={count().channels ?? 0} />
            <Entry label={t('Messages')} value={count().messages ?? 0} />
            <Entry label={t('Total')} value={count().total ?? 0} />
          </Facts>
        </>
      )}
    </Show>
    <Show when={hasErrors(props.of)}>
      <h3>{t('Errors_and_Warnings')}</h3>
      <Failures label={t('Errors_and_Warnings')} each={failedUsers(props.of)}>
        {(user) => (
          <>
            <Show when={user.is_email_taken}>
              <p>
                <span class="import-error">{t('Email_already_exists')}</span> {user.email}
              </p>
            </Show>
            <Show when={user.error}>
              <p>
                {user.email} <span class="import-error">{formatError(user.error)}</span>
              </p>
            </Show>
          </>
        )}
      </Failures>
      <Show when={props.of.errors?.length}>
        <h3>{t('Not_Imported_Messages_Title')}</h3>
        <Failures label={t('Not_Imported_Messages_Title')} each={props.of.errors}>
          {(failure) => <MessageFailure {...failure} />}
        </Failures>
      </Show>
    </Show>
    {props.children}
  </article>
)
