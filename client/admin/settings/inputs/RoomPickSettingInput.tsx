/*
 * Edits a list of rooms. Every pick or removal reports a whole new list through onChangeValue, and
 * the list that is shown comes back with the setting.
 */
import { RoomPicker } from '../../../shell/widgets/RoomPicker'
import { type InputProps, isLocked, ResetSettingButton } from './common'

/**
 * The parts of a picked room that are stored.
 */
interface PickedRoom {
  _id: string
  name: string
}

/**
 * The disabled fieldset locks the native controls inside it, the reset button too.
 */
export const RoomPickSettingInput = (props: InputProps) => {
  // A value that is no list counts as no rooms.
  const rooms = (): PickedRoom[] => (Array.isArray(props.setting.value) ? props.setting.value : [])
  // Picking also goes through this, so no room is listed twice: with A and B chosen, picking A
  // again gives B, A.
  const without = (id: string) => rooms().filter(({ _id }) => _id !== id)
  return (
    <fieldset class="setting__rooms" disabled={isLocked(props)} data-qa-setting-id={props.setting._id}>
      <RoomPicker
        label={props.label}
        name={props.setting._id}
        placeholder={props.setting.placeholder}
        chosen={rooms()}
        onSelect={({ _id, name }) => props.onChangeValue([...without(_id), { _id, name }])}
        onRemove={({ _id }) => props.onChangeValue(without(_id))}
      />
      <ResetSettingButton {...props} />
    </fieldset>
  )
}
