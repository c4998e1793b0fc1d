import { onCleanup } from 'solid-js'
import { isComposing } from '../../platform/composing'
import { FilterField } from './FilterField'

interface Props {
  /** Gets the text once typing has paused, or at once on Enter. */
  onSearch: (text: string) => void
  /** "Search" unless given. */
  placeholder?: string
  /** The field's name, if it is not the placeholder. */
  label?: string
  id?: string
  autofocus?: boolean
  small?: boolean
}

const pause = 300

export const SearchField = (props: Props) => {
  let text = ''
  let timer: ReturnType<typeof setTimeout>
  onCleanup(() => clearTimeout(timer))

  const search = () => {
    clearTimeout(timer)
    props.onSearch(text)
  }

  return (
    <FilterField
      id={props.id}
      autofocus={props.autofocus}
      small={props.small}
      placeholder={props.placeholder}
      aria-label={props.label}
      onChange={(typed) => {
        text = typed
        clearTimeout(timer)
        timer = setTimeout(search, pause)
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || isComposing(event)) return
        event.preventDefault()
        search()
      }}
    />
  )
}
