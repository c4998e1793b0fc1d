/*
 * Shows one property of a room as a label and a value, and swaps them for a form while the shared
 * editing variable holds the row's name. Writing another name there closes the open form and opens
 * the other. On saving, the caller's change function does the work; the fields it resolves to go
 * to onSuccess, then the form is left and onSaved runs. Rows must stand inside an Editing
 * provider, and each needs a name of its own within it.
 */
import { createContext, type JSX, Show, useContext } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { afterFlush, type ReactiveVar } from '../../platform/reactivity'
import { whenDrawn } from '../../platform/templates'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { RadioGroup } from '../../shell/forms/RadioGroup'
import { SaveBar } from '../../shell/forms/SaveBar'
import type { Option } from '../../shell/forms/Select'
import { TextField } from '../../shell/forms/TextField'
import { ToolButton } from '../../shell/widgets/ToolButton'
import type { Change, ChosenRoom } from './roomChanges'

/** The name of the one field that is being edited. */
export const Editing = createContext<ReactiveVar<string | undefined>>()

/**
 * Built on each call, so the labels are looked up when a row is drawn and not when the module
 * loads.
 */
export const trueOrFalse = () => [
  { value: true, label: t('True') },
  { value: false, label: t('False') },
]

interface Props<Value> {
  of: ChosenRoom
  name: string
  label: string
  value: Value
  /** Without them the value is a text. */
  options?: Option<Value>[]
  /** Shows the value, where its text or its option's label won't do. */
  children?: JSX.Element
  editable: boolean
  change: Change<Value>
  /** Runs after a change, if the field is still open. */
  onSaved?: () => void
}

export const FieldRow = (props: { label: string; action?: JSX.Element; children: JSX.Element }) => (
  <div class="admin-room__row">
    <div>
      <span class="pn-note">{props.label}</span>
      <div dir="auto">{props.children}</div>
    </div>
    {props.action}
  </div>
)

/** One property of a room, which turns into a small form of its own. */
export const RoomField = <Value extends string | boolean>(props: Props<Value>) => {
  const editing = useContext(Editing)!
  let row!: HTMLLIElement
  // The edit button is drawn again only after the form has gone, so the focus has to wait for the
  // flush. Without this step keyboard users would lose their place along with the form.
  const leave = () => {
    editing.set(undefined)
    afterFlush(() => row.querySelector<HTMLElement>('.pn-tool')?.focus())
  }
  // With options, the label of the equal value is shown. A value outside them finds nothing: a
  // room of type l has no match among c and p, so its row stays blank.
  const text = () => (props.options ? props.options.find(({ value }) => value === props.value)?.label : props.value)
  return (
    <li ref={row}>
      <Show when={editing.get() !== props.name} fallback={<FieldForm {...props} onLeave={leave} />}>
        <FieldRow
          label={props.label}
          action={
            <Show when={props.editable}>
              <ToolButton icon="edit" label={`${t('Edit')} ${props.label}`} onClick={() => editing.set(props.name)} />
            </Show>
          }
        >
          {props.children ?? text()}
        </FieldRow>
      </Show>
    </li>
  )
}

const FieldForm = <Value extends string | boolean>(props: Props<Value> & { onLeave: () => void }) => {
  const form = createForm({
    // The key joins the room's id and the row's name, as in "id-general roomTopic", so two rooms
    // or two rows never share one.
    keptAs: () => ['Room_Info', `${props.of.room._id} ${props.name}`, props.of.room.name],
    load: () => ({ value: props.value }),
    // The room and onSuccess are taken before the wait, so the outcome is reported for the room
    // the save began with. An undefined result means that nothing was sent, as after an invalid
    // name or a declined question; the save then counts as not done. A rejected call passes by
    // onSuccess.
    async save({ value }) {
      const { room, onSuccess } = props.of
      const changes = await props.change(room, value)
      if (changes) onSuccess(room._id, changes)
      return changes !== undefined
    },
    onSaved() {
      props.onLeave()
      props.onSaved?.()
    },
  })
  // The input doesn't exist before the form is drawn. The selector finds the text field or the
  // chosen radio button; a text is also selected, so that typing replaces it.
  whenDrawn(() => {
    const input = document.getElementById(form.id)?.querySelector<HTMLInputElement>('[type=text], :checked')
    input?.focus()
    input?.select()
  })
  // The text field is used only without options, where the value is a text, and that is what the
  // cast back to Value relies on. In the radio group the name comes after the spread, so it wins
  // over one from the form.
  return (
    <Form form={form}>
      <Show
        when={props.options}
        fallback={
          <TextField
            label={props.label}
            name={props.name}
            autocomplete="off"
            value={String(form.values().value)}
            changed={form.changed()}
            onChange={(text) => form.set('value', text as Value, true)}
          />
        }
      >
        {(options) => (
          <RadioGroup
            pair={typeof props.value === 'boolean'}
            label={props.label}
            options={options()}
            {...form.field('value')}
            name={props.name}
          />
        )}
      </Show>
      <SaveBar form={form} onCancel={props.onLeave} />
    </Form>
  )
}
