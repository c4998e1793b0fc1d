import type { JSX } from 'solid-js'
import { PageHeader } from './PageHeader'
import './page.css'

interface Props {
  title: string
  /** The buttons in the header. */
  actions?: JSX.Element
  /** Shown beside the page, such as a `FlexTabBar`. */
  panel?: JSX.Element
  /** A `PageContent`, or a list that scrolls itself. */
  children?: JSX.Element
}

/** A page in the main area. */
export const Page = (props: Props) => (
  <div class="pn-page-frame">
    <section class="pn-page-frame__main">
      <PageHeader rawSectionName={props.title}>
        <div class="pn-header__actions pn-button-group">{props.actions}</div>
      </PageHeader>
      {props.children}
    </section>
    {props.panel}
  </div>
)

/** The padded body of a page, which scrolls. */
export const PageContent = (props: { children: JSX.Element }) => <div class="pn-page">{props.children}</div>
