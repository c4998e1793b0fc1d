/*
 * Draws a set of radio buttons from a list of options and reports the chosen option's own value,
 * not its text. The group's element is a `div`, which a `label` can't name, so it refers to its
 * caption by id instead of using `Field`. The boolean variants at the end pass through
 * `BooleanChoice`, which supplies the two options and leaves the rest to `RadioGroup`.
 */
import { Index } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { controlAttributes, type FieldProps, fieldClasses, Notes } from './Field'
import './radioGroup.css'
import type { Option } from './Select'

interface Props<Value> extends FieldProps<Value> {
  options: readonly Option<NoInfer<Value>>[]
  /** A yes and a no, drawn like a switch that names its two sides. */
  pair?: boolean
}

export const RadioGroup = <Value,>(props: Props<Value>) => {
  // Called once, because without `props.id` each call makes a new id. The caption, the notes and
  // the fallback `name` all build on this one, and the shared name is what makes the browser treat
  // the buttons as one group.
  const control = controlAttributes(props)
  return (
    <div
      class="pn-input"
      classList={{ ...fieldClasses(props), 'pn-radio-pair': props.pair }}
      role="radiogroup"
      aria-labelledby={`${control.id}-label`}
      tabIndex={-1}
      {...control}
    >
      <span id={`${control.id}-label`} class="pn-input__label">
        {props.label}
      </span>
      <div class="pn-radio-group">
        <Index each={props.options}>
          {(option) => (
            <label class="pn-radio">
              <input
                type="radio"
                name={props.name ?? control.id}
                value={String(option().value)}
                checked={option().value === props.value}
                disabled={props.disabled}
                onChange={() => props.onChange?.(option().value)}
              />
              {option().label}
            </label>
          )}
        </Index>
      </div>
      <Notes id={control.id} of={props} />
    </div>
  )
}

/**
 * While the value is undefined neither side is checked, since `undefined` equals neither `true`
 * nor `false`.
 */
const BooleanChoice = (props: FieldProps<boolean> & { yes: string; no: string }) => (
  <RadioGroup
    pair
    options={[
      { value: true, label: props.yes },
      { value: false, label: props.no },
    ]}
    {...props}
  />
)

export const TrueOrFalse = (props: FieldProps<boolean>) => <BooleanChoice yes={t('True')} no={t('False')} {...props} />

export const YesOrNo = (props: FieldProps<boolean>) => <BooleanChoice yes={t('Yes')} no={t('No')} {...props} />

export const OnOrOff = (props: FieldProps<boolean>) => <BooleanChoice yes={t('On')} no={t('Off')} {...props} />
