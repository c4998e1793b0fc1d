/*
 * Draws one wizard step from a list of settings, as text fields or selections, and saves them.
 * What the user changes is held apart from the stored values until the submit, which writes all
 * the fields of the step and then moves the wizard on. While there are no settings yet,
 * placeholders are shown and the step counts as not ready.
 */
import { Field, InputBox, SelectInput, Skeleton, TextInput } from '@parlonet/quenra'
import { For, Index, Show } from 'solid-js'
import { languageChoices } from '../../foundation/language/languages'
import { t } from '../../foundation/language/texts'
import { autorun, ReactiveVar } from '../../platform/reactivity'
import { labelOf, optionLabel } from '../settings/labels'
import { Step, type StepProps } from './Step'
import type { WizardSetting, WizardState } from './wizardState'

/** The settings that the server has assigned to this step, saved together. */
export const SettingsBasedStep = (props: StepProps & { wizard: WizardState }) => {
  const edits = new ReactiveVar<Record<string, string>>({})
  // currentStep is called just to make this run again when the step changes. Without that, edits
  // left unsaved on going back would still be there on return, as the component stays in place
  // between steps.
  autorun(() => {
    props.wizard.currentStep()
    edits.set({})
  })

  const fields = () => props.wizard.settingsOf(props.step)
  // `??` lets an emptied field stay empty: with "Acme" stored and "" typed, the result is "". The
  // `||` keeps a missing value from showing as "undefined".
  const textOf = ({ _id, value }: WizardSetting) => edits.get()[_id] ?? String(value || '')
  const submit = async () => {
    // Unchanged fields are sent too, with their stored text. If the save is rejected, the next
    // line isn't reached and the user stays on this step.
    await props.wizard.save(fields().map((field) => ({ _id: field._id, value: textOf(field) })))
    props.wizard.goToNextStep()
  }

  // Step 2 gets no way back, since the step before it creates the account. Index ties each field
  // to its position, so an input survives when its setting is replaced by a new object.
  return (
    <Step
      {...props}
      ready={fields().length > 0}
      onSubmit={submit}
      onBack={props.step > 2 ? props.wizard.goToPreviousStep : undefined}
    >
      <Index each={fields()} fallback={<Placeholders />}>
        {(field) => (
          <SettingField
            setting={field()}
            value={textOf(field())}
            onChange={(text) => edits.set({ ...edits.get(), [field()._id]: text })}
          />
        )}
      </Index>
    </Step>
  )
}

const SettingField = (props: { setting: WizardSetting; value: string; onChange: (text: string) => void }) => {
  const isLanguage = () => props.setting.type === 'language'
  const choices = () =>
    isLanguage()
      ? languageChoices()
      : props.setting.values?.map((option) => ({ value: String(option.key), label: optionLabel(option) }))
  // A function, so that both controls share the same properties and the spread follows later
  // changes of the setting and the value.
  const control = () => ({
    id: props.setting._id,
    name: props.setting._id,
    'data-qa': props.setting._id,
    // The list of languages has its tags in lower case.
    value: isLanguage() ? props.value.toLowerCase() : props.value,
    onChange: (event: { currentTarget: { value: string } }) => props.onChange(event.currentTarget.value),
  })
  return (
    <Field>
      <Field.Label htmlFor={props.setting._id}>{labelOf(props.setting.i18nLabel ?? props.setting._id)}</Field.Label>
      <Field.Row>
        <Show when={props.setting.type !== 'string'} fallback={<TextInput {...control()} />}>
          <SelectInput placeholder={isLanguage() ? t('Default') : t('Select_an_option')} {...control()}>
            <Index each={choices()}>
              {(choice) => (
                <SelectInput.Option value={choice().value} dir="auto">
                  {choice().label}
                </SelectInput.Option>
              )}
            </Index>
          </SelectInput>
        </Show>
      </Field.Row>
    </Field>
  )
}

const Placeholders = () => (
  <For each={[1, 2, 3, 4, 5]}>
    {() => (
      <Field>
        <Skeleton width="50%" />
        <InputBox.Skeleton />
      </Field>
    )}
  </For>
)
