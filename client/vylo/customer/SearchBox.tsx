/*
 * Draws a search field that owns its text: callers hear of changes and of Enter, but have no prop
 * to set it.
 */
import { t } from '../../foundation/language/texts'
import { Icon } from '../../shell/look/Icon'

interface Props {
  /** "Search..." unless given. */
  placeholder?: string
  autofocus?: boolean
  onInput?: (text: string) => void
  /**
   * Gets an empty text too, by which a list can lift its search.
   */
  onSubmit?: (text: string) => void
}

export const SearchBox = (props: Props) => {
  let input!: HTMLInputElement
  const submit = (event: SubmitEvent) => {
    // Otherwise the browser would send the form itself and load the page anew.
    event.preventDefault()
    props.onSubmit?.(input.value)
  }

  return (
    <form class="customer-field" onSubmit={submit}>
      <Icon name="magnifier" />
      <input
        ref={input}
        type="search"
        autocomplete="off"
        autocapitalize="none"
        autofocus={props.autofocus}
        placeholder={props.placeholder ?? `${t('Search')}...`}
        aria-label={props.placeholder ?? t('Search')}
        onInput={() => props.onInput?.(input.value)}
      />
    </form>
  )
}
