import { AutoComplete, type Lookup } from './AutoComplete'

/** A field that looks channels and private groups up on the server. */
export const RoomPicker = (props: Omit<Lookup, 'endpoint' | 'find' | 'field' | 'selector'>) => (
  <AutoComplete
    endpoint="rooms.autocomplete.channelAndPrivate"
    field="name"
    selector={(name) => ({ name })}
    template_item="roomSearch"
    noMatchTemplate="roomSearchEmpty"
    {...props}
  />
)
