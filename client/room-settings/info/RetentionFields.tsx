/*
 * Edits a room's own pruning policy through bindings that the caller supplies, without keeping
 * state here. The enabled choice has three states, where null stands for the global policy and is
 * labelled with what that policy says now. The override switch appears while enabled is true,
 * whereas the age and the two filters depend on the override alone.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'
import { globalRetention, retentionWarning } from '../../rooms/retention'
import type { Binding } from '../../shell/forms/Field'
import { FormSection } from '../../shell/forms/FormSection'
import { NumberField } from '../../shell/forms/NumberField'
import { SwitchField } from '../../shell/forms/SwitchField'
import { Notice } from '../../shell/widgets/Notice'
import { ChoiceField } from '../ChoiceField'
import { isAge } from './roomForm'
import type { RoomKey, RoomValues } from './roomValues'

interface Props {
  roomType: string
  /**
   * Generic over the key, so that each control gets a value of its own setting's type together
   * with its disabled state.
   */
  field: <Key extends RoomKey>(key: Key) => Binding<RoomValues[Key]> & { disabled: boolean }
}

const stateText = (enabled: boolean) => t(enabled ? 'Enabled' : 'Disabled')

/** The room's own policy of automatic pruning. */
export const RetentionFields = (props: Props) => {
  const global = () => globalRetention(props.roomType)
  const enabled = () => props.field('retentionEnabled').value
  const age = () => props.field('retentionMaxAge')
  // Shapes the form's values like a stored policy, so that the warning follows edits before they
  // are saved. Null becomes undefined, and an age typed as '45' becomes 45. An emptied age would
  // become 0, which is why the view asks isAge before it shows the result.
  const warning = () =>
    retentionWarning({
      t: props.roomType,
      retention: {
        enabled: enabled() ?? undefined,
        overrideGlobal: props.field('retentionOverrideGlobal').value,
        maxAge: Number(age().value),
        excludePinned: props.field('retentionExcludePinned').value,
        filesOnly: props.field('retentionFilesOnly').value,
      },
    })
  return (
    <FormSection icon="trash" title={t('Prune')}>
      <ChoiceField
        label={t('RetentionPolicyRoom_Enabled')}
        text={`${stateText(enabled() ?? global().enabled)}${enabled() === null ? ` (${t('Default')})` : ''}`}
        options={[null, true, false].map((value) => ({
          value,
          label: value === null ? t('Default') : stateText(value),
        }))}
        {...props.field('retentionEnabled')}
      />
      <Show when={isAge(age().value) && warning()}>{(text) => <Notice>{text()}</Notice>}</Show>
      <Show when={enabled()}>
        <SwitchField label={t('RetentionPolicyRoom_OverrideGlobal')} {...props.field('retentionOverrideGlobal')} />
      </Show>
      <Show when={props.field('retentionOverrideGlobal').value}>
        <Notice>
          <Markup html={t('RetentionPolicyRoom_ReadTheDocs')} />
        </Notice>
        <NumberField
          label={t('RetentionPolicyRoom_MaxAge', { max: global().maxAge })}
          min={0}
          {...age()}
          value={age().value === '' ? undefined : Number(age().value)}
          onChange={(days) => age().onChange(String(days ?? ''))}
        />
        <SwitchField label={t('RetentionPolicyRoom_ExcludePinned')} {...props.field('retentionExcludePinned')} />
        <SwitchField label={t('RetentionPolicyRoom_FilesOnly')} {...props.field('retentionFilesOnly')} />
      </Show>
    </FormSection>
  )
}
