import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { Burger } from '../widgets/Burger'

interface Heading {
  /** A key of the texts, or the title as it stands. */
  sectionName?: string
  rawSectionName?: string
  /** The page's own buttons. */
  children?: JSX.Element
}

/** The head of every page that is no room. */
export const PageHeader = template('header', {
  view: (_, data: Heading) => (
    <header class="pn-header">
      <Burger />
      <h1 class="pn-header__title">
        <span class="pn-line">{data.rawSectionName ?? t(data.sectionName ?? '')}</span>
      </h1>
      {data.children}
    </header>
  ),
})
