/*
 * Draws the dialog that writes a poll and sends it as a message to a room. The form holds the
 * whole draft, and the choices are changed by setting a new list in it, never in place. On saving,
 * hours and minutes become one duration, the room is checked once more, and the question goes out
 * as the message's text with the poll attached. The caller's onCreate then ends the dialog.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { randomId } from '../../platform/random'
import { afterFlush } from '../../platform/reactivity'
import { template, whenDrawn } from '../../platform/templates'
import { postText } from '../../rooms/composer/delivery'
import { isConfidential } from '../../rooms/confidential'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { NumberField } from '../../shell/forms/NumberField'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { Icon } from '../../shell/look/Icon'
import type { Choice, Poll } from './names'
import { MAX_CHOICES, MAX_HOURS, MAX_MINUTES, toDuration } from './poll'
import './polls.css'

/**
 * What the form holds while the user writes. Hours and minutes are kept apart, and may be
 * undefined, until toDuration joins them on saving.
 */
interface Draft {
  question: string
  choices: Choice[]
  hours: number | undefined
  minutes: number | undefined
}

/**
 * The starting values, and also the least a poll can have: the view offers removal only from the
 * third choice on, by the length of this list. It is shared by all dialogs, so it must not be
 * changed in place.
 */
const blank: Draft = {
  question: '',
  choices: [
    { id: 'choice_1', value: '' },
    { id: 'choice_2', value: '' },
  ],
  hours: 1,
  minutes: 0,
}

const sendPoll = async (rid: string, poll: Poll) => {
  // The room may have become confidential while the dialog was open, and the choices would go in clear.
  if (isConfidential(rid)) throw new Error('NO_POLLS_IN_ENCRYPTED_ROOMS')
  // The question is sent twice, as the message's own text, which PollMessage shows, and within the
  // poll.
  await postText(rid, poll.question, { t: 'vylo_poll', poll })
}

const CreatePoll = template('vyloCreateNewPoll', {
  setup: (data: { rid: string; onCreate: () => void }, instance) => {
    const form = createForm({
      id: 'vylo-create-new-poll',
      load: () => blank,
      save: ({ question, choices, hours, minutes }) =>
        sendPoll(data.rid, { question, choices, duration: toDuration(hours, minutes) }),
      onSaved: () => data.onCreate(),
    })
    const choices = () => form.values().choices
    // Does nothing when the element isn't drawn or has no match.
    const focus = (selector: string) => instance.element?.querySelector<HTMLElement>(selector)?.focus()
    // Puts the cursor in the last choice after adding and after removing alike. It waits for the
    // flush, since a new field isn't in the document before that. The list can't be empty here,
    // because the first two choices have no button for removal.
    const changeList = (list: Choice[]) => {
      form.set('choices', list)
      afterFlush(() => focus(`[name="${list.at(-1)!.id}"]`))
    }
    whenDrawn(() => focus('textarea'))

    return {
      form,
      choices,
      // A random id can't meet one still in the list, as a number counted from the length could:
      // with choices 1, 2 and 3, removing 2 and adding one would give 3 again. The limit isn't
      // checked here; the view hides the button at MAX_CHOICES.
      add: () => changeList([...choices(), { id: randomId(), value: '' }]),
      remove: (id: string) => changeList(choices().filter((choice) => choice.id !== id)),
      // Each keystroke makes a new object for the choice but keeps its id. The view keys its rows
      // by that id, so the field being typed in stays in place and keeps the cursor.
      write: (id: string, value: string) =>
        form.set(
          'choices',
          choices().map((choice) => (choice.id === id ? { id, value } : choice)),
        ),
    }
  },
  // Cancelling calls onCreate too, so the caller closes the dialog in the same way and isn't told
  // whether a poll was sent. The numbers in the labels come from the place and move up when an
  // earlier choice is removed.
  view: ({ form, ...dialog }, { onCreate }) => (
    <Form form={form} onlyByButton>
      <TextArea
        rows={4}
        aria-label={t('ASK_A_QUESTION')}
        placeholder={`${t('ASK_A_QUESTION')} ...`}
        {...form.field('question')}
      />
      <div class="poll-form__choices">
        <Key each={dialog.choices()} by="id">
          {(choice, place) => (
            <div class="poll-form__row">
              <TextField
                name={choice().id}
                aria-label={`${t('CHOICE')} ${place() + 1}`}
                placeholder={`${t('CHOICE')} ${place() + 1}`}
                autocomplete="off"
                value={choice().value}
                onChange={(value) => dialog.write(choice().id, value)}
              />
              <Show when={place() >= blank.choices.length}>
                <button
                  type="button"
                  class="pn-tool"
                  tabIndex={-1}
                  aria-label={`${t('Remove')} ${t('CHOICE')} ${place() + 1}`}
                  onClick={() => dialog.remove(choice().id)}
                >
                  <Icon name="cross" />
                </button>
              </Show>
            </div>
          )}
        </Key>
        <Show when={dialog.choices().length < MAX_CHOICES}>
          <button type="button" class="pn-button pn-button--small" onClick={dialog.add}>
            {t('ADD_A_CHOICE')}
          </button>
        </Show>
      </div>
      <fieldset class="poll-form__duration">
        <legend class="pn-input__label">{t('POLL_DURATION')} : </legend>
        <div class="poll-form__row">
          <NumberField id="poll-duration-hours" label={t('hours')} min={0} max={MAX_HOURS} {...form.field('hours')} />
          <NumberField
            id="poll-duration-minutes"
            label={t('minutes')}
            min={0}
            max={MAX_MINUTES}
            {...form.field('minutes')}
          />
        </div>
      </fieldset>
      <FormButtons form={form} text={t('Send')} onCancel={onCreate} />
    </Form>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloCreateNewPoll: typeof CreatePoll
  }
}
