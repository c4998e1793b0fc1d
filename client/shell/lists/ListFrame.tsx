import { type JSX, Match, onCleanup, Show, Switch } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { autorun } from '../../platform/reactivity'
import type { Pager } from '../../platform/requests'
import { whenDrawn } from '../../platform/templates'
import { LoadFailed } from '../widgets/LoadFailed'
import { Loading } from '../widgets/Loading'
import './lists.css'

export interface ListProps<Row extends { _id: string }> {
  pager: Pager<Row>
  /** The rows to show, if not all that the pager holds in the order they came. */
  rows?: Row[]
  /** The name of the list for screen readers. */
  label: string
  /** Shown above the rows and doesn't scroll: a search field, filters, a count. */
  toolbar?: JSX.Element
  /** Shown when there are no rows: "No results found" unless given. */
  empty?: JSX.Element
  /** The text of a button that loads the next page. Without it, scrolling to the end does. */
  moreText?: string
}

export const rowsOf = <Row extends { _id: string }>(list: ListProps<Row>) => list.rows ?? list.pager.rows.find().fetch()

/** What rows and tables share: the toolbar, the scrolling area, and the end that asks for the next page. */
export const ListFrame = <Row extends { _id: string }>(props: { of: ListProps<Row>; children: JSX.Element }) => {
  const pager = () => props.of.pager
  let area: HTMLDivElement | undefined
  let end!: HTMLDivElement

  // A new observer reports at once, so a page that leaves the end in view is followed by the next.
  autorun(() => {
    if (props.of.moreText || pager().loading() || pager().ended() || pager().error()) return
    const observer = new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting && pager().more())
    whenDrawn(() => observer.observe(end))
    onCleanup(() => observer.disconnect())
  })

  autorun(() => {
    pager().query()
    area?.scrollTo({ top: 0 })
  })

  return (
    <div class="pn-list">
      <Show when={props.of.toolbar} keyed>
        {(toolbar) => <div class="pn-list__toolbar">{toolbar}</div>}
      </Show>
      <div ref={area} class="pn-list__scroll" aria-busy={pager().loading()}>
        {props.children}
        <div class="pn-list__end">
          <div ref={end} class="pn-list__near-end" />
          <Switch>
            <Match when={pager().loading()}>
              <Loading />
            </Match>
            <Match when={pager().error()}>
              <LoadFailed error={pager().error()} onRetry={pager().more} />
            </Match>
            <Match when={!pager().ended() && props.of.moreText}>
              <div class="pn-empty">
                <button type="button" class="pn-button pn-button--small" onClick={() => pager().more()}>
                  {props.of.moreText}
                </button>
              </div>
            </Match>
            <Match when={pager().ended() && rowsOf(props.of).length === 0}>
              <div class="pn-empty" role="status">
                {props.of.empty ?? t('No_results_found')}
              </div>
            </Match>
          </Switch>
        </div>
      </div>
    </div>
  )
}
