/*
 * Shows a poll within a message, as buttons while the user may vote and as results afterwards.
 * Everything is derived from the message and the clock: a vote only calls the server, and the card
 * changes when the message's record does or when the poll's end is reached. The total of votes
 * stands in the footer in both states.
 */
import { Index, Show } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import type { MessageRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { timeBetween } from '../../foundation/language/timeBetween'
import { computed } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { now } from '../relativeTime'
import { endOf, hasVoted, tally } from './poll'
import '../messageCard.css'
import './polls.css'

/**
 * Without a result only the text is shown, with neither count nor bar. The percentage is both
 * printed and used as the bar's width, so 40 fills 40% of the row.
 */
const Result = (props: { text: string; result?: ReturnType<typeof tally>['results'][number] }) => (
  <div class="poll-message__choice">
    <bdi>{props.text}</bdi>
    <Show when={props.result}>
      {(result) => (
        <>
          <span class="poll-message__count" translate="no">
            {result().votes} <small>({result().percent}%)</small>
          </span>
          <span
            class="poll-message__progress-bar"
            classList={{ 'poll-message__progress-bar--higher': result().leads }}
            style={{ width: `${result().percent}%` }}
          />
        </>
      )}
    </Show>
  </div>
)

const PollMessage = template('vyloPollMessage', {
  // Voting needs a username, a poll that still runs and no earlier vote by that name. The end
  // itself no longer counts as running. The computed values keep a tick of the clock from reaching
  // the choices: the time moves on, but mayVote stays true until the end.
  setup: (data: { msg: MessageRecord }) => {
    const choices = () => data.msg.poll?.choices ?? []
    const time = computed(() => now(endOf(data.msg)))
    const runs = () => time() < endOf(data.msg)
    const username = computed(() => ownUser()?.username)
    const mayVote = computed(() => Boolean(username()) && runs() && !hasVoted(choices(), username()))
    const votes = computed(() => tally(choices()))
    return {
      choices,
      mayVote,
      // Results are matched to choices by place, so tally has to keep their order. Someone without
      // a username sees the texts alone.
      resultAt: (place: number) => (username() ? votes().results[place] : undefined),
      footer: () =>
        `${votes().total} ${t('VOTES')} - ${runs() ? timeBetween(time(), endOf(data.msg)) : t('FINAL_RESULTS')}`,
      // After a refusal the choices simply stay on offer.
      vote: oneAtATime((choiceId: string) => realtime.call('setVote', data.msg._id, choiceId).catch(() => {})),
    }
  },
  // The switch is made for each choice, so all of them turn from button to result together once
  // mayVote is false. The buttons are marked by aria-disabled, which leaves them focusable and
  // still lets clicks through; holding back a second vote is therefore up to oneAtATime.
  view: (poll, data) => (
    <div class="vylo-message-card poll-message">
      <p class="poll-message__question">{data.msg.msg}</p>
      <Index each={poll.choices()}>
        {(choice, place) => (
          <Show when={poll.mayVote()} fallback={<Result text={choice().value} result={poll.resultAt(place)} />}>
            {/* Not a radio button: there, an arrow key would cast a vote that can't be taken back. */}
            <button
              type="button"
              class="poll-message__choice poll-message__vote"
              aria-disabled={poll.vote.running()}
              onClick={() => poll.vote.run(choice().id)}
            >
              <bdi>{choice().value}</bdi>
            </button>
          </Show>
        )}
      </Index>
      <p class="poll-message__footer">
        <bdi>{poll.footer()}</bdi>
      </p>
    </div>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloPollMessage: typeof PollMessage
  }
}
