import type { ComponentProps } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { TextField } from '../forms/TextField'

/** The field above a list. It reports every key; where that would ask the server, use `SearchField`. */
export const FilterField = (props: ComponentProps<typeof TextField>) => (
  <TextField
    role="searchbox"
    icon="magnifier"
    autocomplete="off"
    enterkeyhint="search"
    verbatim
    {...props}
    placeholder={props.placeholder ?? t('Search')}
    aria-label={props['aria-label'] ?? props.placeholder ?? t('Search')}
  />
)
