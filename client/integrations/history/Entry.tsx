/*
 * Draws one call of an outgoing webhook as a section with its state, its time, a replay button and
 * an expander. Entry holds the open flag and mounts Details only while it is true; Details lists
 * the basic facts first, then the optional blocks whose field is set. Both read the record through
 * props.of, so an updated record changes what is drawn while the flag, which belongs to the
 * component, stays as it was.
 */
import { createSignal, For, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { oneAtATime } from '../../platform/requests'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { ExpandButton, Json, Labelled } from '../parts'
import { type HistoryEntry, outgoingEvent } from '../records'
import './history.css'

/**
 * The order here is the order on screen. A block is left out only for undefined: an httpResult of
 * null still gets its label, above an empty block.
 */
const optionalBlocks: [field: keyof HistoryEntry, label: string][] = [
  ['prepareSentMessage', 'Integration_Outgoing_WebHook_History_Messages_Sent_From_Prepare_Script'],
  ['processSentMessage', 'Integration_Outgoing_WebHook_History_Messages_Sent_From_Process_Script'],
  ['url', 'URL'],
  ['httpCallData', 'Integration_Outgoing_WebHook_History_Data_Passed_To_URL'],
  ['httpError', 'Integration_Outgoing_WebHook_History_Http_Response_Error'],
  ['httpResult', 'Integration_Outgoing_WebHook_History_Http_Response'],
  ['errorStack', 'Integration_Outgoing_WebHook_History_Error_Stacktrace'],
]

/**
 * The keys are the three results of stateOf. Because satisfies keeps them exact, a new state
 * without an icon fails to compile at the lookup in Entry.
 */
const icons = { failed: 'circle-cross', finished: 'checkmark-circled', running: 'help-circled' } satisfies Record<
  string,
  IconName
>

/**
 * An error outranks the end of a call: with both flags set the result is 'failed', and with
 * neither it is 'running'.
 */
const stateOf = ({ error, finished }: HistoryEntry) => (error ? 'failed' : finished ? 'finished' : 'running')

/** Four digits of the second, of which a date knows three. */
const exactTime = (time: Date | string) => DateFormat.format(new Date(time), 'L HH:mm:ss:SSS[0]')

/**
 * Solid merges spread props lazily, so a value that changes later still reaches the field.
 */
const Fact = (props: { label: string; value: string }) => <TextField readonly small {...props} />

/**
 * The filter yields the same tuples each time it runs, and For keeps rows by identity: when
 * httpResult arrives after url, the url block stays and one block is added.
 */
const Details = (props: { of: HistoryEntry }) => (
  <div class="history-entry__details">
    <div class="history-entry__facts">
      <Fact label={t('Status')} value={t(props.of.error ? 'Failure' : 'Success')} />
      <Fact label={t('Integration_Outgoing_WebHook_History_Time_Triggered')} value={exactTime(props.of._createdAt)} />
      <Fact
        label={t('Integration_Outgoing_WebHook_History_Time_Ended_Or_Error')}
        value={exactTime(props.of._updatedAt)}
      />
      <Fact label={t('Event_Trigger')} value={t(outgoingEvent(props.of.event).label)} />
      <Fact label={t('Integration_Outgoing_WebHook_History_Trigger_Step')} value={props.of.step} />
    </div>
    <Labelled label={t('Integration_Outgoing_WebHook_History_Data_Passed_To_Trigger')}>
      <Json value={props.of.data} />
    </Labelled>
    <For each={optionalBlocks.filter(([field]) => props.of[field] !== undefined)}>
      {([field, label]) => (
        <Labelled label={t(label)}>
          <Show when={field === 'url'} fallback={<Json value={props.of[field]} />}>
            <pre class="pn-code">{props.of.url}</pre>
          </Show>
        </Labelled>
      )}
    </For>
  </div>
)

/** Its details are drawn, and highlighted, only once it is opened. */
export const Entry = (props: { of: HistoryEntry; replay: (historyId: string) => Promise<unknown> }) => {
  // Lives as long as this component, so a row that is drawn anew starts closed.
  const [open, setOpen] = createSignal(false)
  // Made once for each entry, so one entry's running replay does not mark the buttons of the
  // others.
  const replay = oneAtATime(() => props.replay(props.of._id))
  return (
    <section class="history-entry" data-state={stateOf(props.of)}>
      <div class="pn-row">
        <Icon name={icons[stateOf(props.of)]} />
        <h2 class="pn-row__body">{DateFormat.formatToTheSecond(new Date(props.of._createdAt))}</h2>
        <button type="button" class="pn-button pn-button--small" aria-disabled={replay.running()} onClick={replay.run}>
          Replay
        </button>
        <ExpandButton open={open()} onToggle={() => setOpen(!open())} />
      </div>
      <Show when={open()}>
        <Details of={props.of} />
      </Show>
    </section>
  )
}
