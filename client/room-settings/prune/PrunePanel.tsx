/*
 * Lets the user choose which messages of a room to delete, asks for confirmation and then shows
 * how the deletion goes. The form's values feed both the mistake, which blocks the button, and the
 * warning, which is shown in the panel and repeated in the question. A single reactive progress
 * value decides what is on screen: while it is undefined the form is shown, afterwards the
 * outcome. It is never set back, so another run needs a newly opened panel.
 */
import { Show } from 'solid-js'
import { ChatRoom } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { handleError } from '../../shell/errors'
import { Checkbox } from '../../shell/forms/Checkbox'
import { createForm, type FormState } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { SubmitButton } from '../../shell/forms/SubmitButton'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import { confirm } from '../../shell/overlays/confirm'
import { Loading } from '../../shell/widgets/Loading'
import { Notice } from '../../shell/widgets/Notice'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { UsersField } from '../UsersField'
import { type Choice, describe, emptyChoice, mistakeIn, prune } from './pruning'
import './prune.css'

interface Progress {
  kind: 'messages' | 'files'
  /**
   * The total deleted so far, not the size of the last batch.
   */
  count: number
  finished?: boolean
  failure?: unknown
}

const PrunePanel = template('cleanHistory', {
  setup: (data: RoomPanelData) => {
    const progress = new ReactiveVar<Progress | undefined>(undefined)
    // Merges news into the present state, so the kind and count survive a report that brings only
    // "finished" or a failure. It relies on save having set a first state before.
    const report = (news: Partial<Progress>) => progress.set({ ...progress.get()!, ...news })

    const form = createForm({
      load: () => emptyChoice,
      async save(choice) {
        const { rid } = data
        const text = `${warning()}\n${t('Prune_Modal')}`
        // Refusing the question ends the save before any progress is set, so the form stays on
        // screen with its values.
        if (!(await confirm({ text, confirmButtonText: t('Yes_prune_them') }))) return false
        // Must come after the question, because setting it replaces the form with the outcome.
        progress.set({ kind: choice.filesOnly ? 'files' : 'messages', count: 0 })
        try {
          await prune(rid, choice, (count) => report({ count }))
          report({ finished: true })
        } catch (failure) {
          // The count is kept, so a failure in the third batch still shows what the first two have
          // deleted.
          report({ failure })
          // The panel may have been closed meanwhile.
          throw failure
        }
      },
    })

    const warning = () => {
      // Fetches only the fields that the sentence and the room's shown name are made from. Without
      // a room there is no warning.
      const room = ChatRoom.findOne(data.rid, { fields: { t: 1, name: 1, fname: 1, prid: 1 } })
      return room && describe(form.values(), room)
    }

    return { form, progress: () => progress.get(), mistake: () => mistakeIn(form.values()), warning }
  },
  // A mistake takes the place of the warning and disables the button. The form is submitted by its
  // button alone, so that Enter in a field does not start a deletion.
  view: ({ form, progress, mistake, warning }) => (
    <Show when={!progress()} fallback={<Outcome {...progress()!} />}>
      <Panel>
        <PanelBody>
          <Form form={form} onlyByButton>
            <Moment label={t('Newer_than')} form={form} end="from" />
            <Moment label={t('Older_than')} form={form} end="to" />
            <UsersField label={t('Only_from_users')} {...form.field('fromUsers')} />
            <Checkbox label={t('Inclusive')} {...form.field('inclusive')} />
            <Checkbox label={t('Exclude_pinned')} {...form.field('excludePinned')} />
            <Checkbox label={t('Exclude_discussion_messages')} {...form.field('ignoreDiscussion')} />
            <Checkbox label={t('Files_only')} {...form.field('filesOnly')} />
            <Notice error={Boolean(mistake())}>{mistake() ?? warning()}</Notice>
          </Form>
        </PanelBody>
        <PanelFooter>
          <SubmitButton form={form} text={t('Prune')} class="pn-button--danger" disabled={Boolean(mistake())} />
        </PanelFooter>
      </Panel>
    </Show>
  ),
})

/**
 * Builds the field names from the end: "from" binds fromDate and fromTime, "to" binds toDate and
 * toTime. The time field has no visible label, so its accessible name is made from that of the
 * date.
 */
const Moment = (props: { label: string; form: FormState<Choice>; end: 'from' | 'to' }) => (
  <div class="prune-moment">
    <TextField type="date" label={props.label} placeholder="YYYY-MM-DD" {...props.form.field(`${props.end}Date`)} />
    <TextField
      type="time"
      aria-label={`${props.label} (${t('Time')})`}
      placeholder="HH:MM"
      {...props.form.field(`${props.end}Time`)}
    />
  </div>
)

const Outcome = (props: Progress) => {
  // Running is the state with neither flag set, and its title depends on the kind, as in
  // "Pruning_files". The count below is shown in all three states.
  const title = () => (props.finished ? 'Prune_finished' : props.failure ? 'Prune_failed' : `Pruning_${props.kind}`)
  return (
    <div class="pn-empty prune-outcome" role="status">
      <h3>{t(title())}</h3>
      <Show when={props.finished}>
        <Icon name="checkmark-circled" />
      </Show>
      <Show when={!props.finished && !props.failure}>
        <Loading />
      </Show>
      <p class="prune-outcome__count">{props.count}</p>
      <p>{t(props.kind === 'files' ? 'files_pruned' : 'messages_pruned')}</p>
      <Show when={props.failure}>
        <Notice error>
          <Markup html={handleError(props.failure, false)} />
        </Notice>
      </Show>
    </div>
  )
}

declare module '../../platform/templates' {
  interface Templates {
    cleanHistory: typeof PrunePanel
  }
}
