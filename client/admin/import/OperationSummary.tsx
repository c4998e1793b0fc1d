import { For, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import type { FailedMessage, ImportOperation } from './records'
import { hasFailed } from './steps'
import { failedUsers, fileName, formatError, hasErrors, statusText } from './summary'

const localTime = (time?: string) => time && new Date(time).toLocaleString()

/** Left out without a value. */
const Fact = (props: { label: string; value?: string | number; failed?: boolean }) => (
  <Show when={props.value || props.value === 0}>
    <div>
      <dt>{props.label}</dt>
      <dd classList={{ 'import-error': props.failed }}>{props.value}</dd>
    </div>
  </Show>
)

const MessageFailure = (props: FailedMessage) => (
  <dl>
    <Fact label={t('Message_Id')} value={props.msg?.id} />
    <Fact label={t('Message_UserId')} value={props.msg?.userId} />
    <Fact label={t('Message_Time')} value={localTime(props.msg?.ts)} />
    <Fact label={t('Error')} value={props.error?.error} failed />
    <Fact label={t('Message')} value={props.error?.message} failed />
    <Fact label={t('Method')} value={props.error?.details?.method} failed />
  </dl>
)

const batch = 100

/** Draws more entries as it is scrolled: a large import can leave tens of thousands. */
const Failures = <Entry,>(props: { label: string; each?: Entry[]; children: (entry: Entry) => JSX.Element }) => {
  const drawn = new ReactiveVar(batch)
  const drawMore = ({ scrollTop, scrollHeight, clientHeight }: Element) => {
    if (scrollTop + 2 * clientHeight >= scrollHeight) drawn.set(drawn.get() + batch)
  }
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
        <For each={props.each!.slice(0, drawn.get())}>{props.children}</For>
      </div>
    </Show>
  )
}

/** One import: what it was, how far it came, and what went wrong. */
export const OperationSummary = (props: { of: ImportOperation; children?: JSX.Element }) => (
  <article class="import-operation">
    <dl>
      <Fact label={t('Import_Type')} value={`${props.of.type ?? ''} [${props.of.importerKey}]`} />
      <Fact label={t('Last_Updated')} value={localTime(props.of._updatedAt)} />
      <Fact
        label={props.of.valid ? t('Status') : t('Last_Status')}
        value={statusText(props.of)}
        failed={hasFailed(props.of.status)}
      />
      <Fact label={t('File')} value={fileName(props.of)} />
    </dl>
    <Show when={props.of.count}>
      {(count) => (
        <>
          <h3>{t('Counters')}</h3>
          <dl>
            <Fact label={t('Users')} value={count().users ?? 0} />
            <Fact label={t('Channels')} value={count().channels ?? 0} />
            <Fact label={t('Messages')} value={count().messages ?? 0} />
            <Fact label={t('Total')} value={count().total ?? 0} />
          </dl>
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
