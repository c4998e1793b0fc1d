import type { JSX } from 'solid-js'
import { labelText } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { Burger } from '../widgets/Burger'

interface Heading {
  /** A translation key, or the literal title. */
  sectionName?: string
  rawSectionName?: string
  /** The page's own buttons. */
  children?: JSX.Element
}

/** The header of every page other than a room. */
export const PageHeader = template('header', {
  view: (_, data: Heading) => (
    <header class="pn-header">
      <Burger />
      <h1 class="pn-header__title">
        <span class="pn-line">{data.rawSectionName ?? labelText(data.sectionName ?? '')}</span>
      </h1>
      {data.children}
    </header>
  ),
})
