/*
 * Draws chart data on a canvas as lines or a doughnut and repeats the same figures in a table that
 * can be unfolded. The drawing code is loaded on demand, so the table can be there before the
 * chart is.
 */
import { createEffect, type JSX, onCleanup, untrack } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { onDemand } from '../../../platform/onDemand'
import { Table } from '../../../shell/lists/Table'
import type { ChartData } from './chartData'
import type { LineOptions } from './drawChart'
import './figures.css'

const library = onDemand(() => import('./drawChart'))

interface Props extends LineOptions {
  id: string
  title: string
  /** Stands in place of the title. */
  header?: JSX.Element
  data: ChartData
  doughnut?: boolean
}

/** A chart, with its figures as a table below it. */
export const ChartCard = (props: Props) => {
  let canvas!: HTMLCanvasElement
  createEffect(() => {
    const draw = library()
    // Nothing is drawn until the library has loaded; reading it in the effect makes the effect run
    // again then.
    if (!draw) return
    // Untracked, so that a changed option or new data doesn't build a second chart on the same
    // canvas.
    const chart = untrack(() => (props.doughnut ? draw.drawDoughnutChart(canvas) : draw.drawLineChart(canvas, props)))
    onCleanup(chart.destroy)
    // An effect of its own: new data updates the existing chart, while the outer effect, which
    // would destroy it, stays still.
    createEffect(() => chart.show(props.data))
  })

  return (
    <section class="pn-box figures-card" aria-label={props.title}>
      {props.header ?? <h2>{props.title}</h2>}
      <div class="figures-canvas" role="img" aria-label={props.title}>
        <canvas ref={canvas} id={props.id} />
      </div>
      <details>
        <summary class="pn-note">{t('Show_as_table')}</summary>
        <Table
          label={props.title}
          rows={props.data.labels.map((label, place) => ({ label, place }))}
          by="place"
          columns={[
            { label: '', cell: ({ label }) => label },
            ...props.data.series.map(({ name, values }) => ({
              label: t(name),
              // Labels and values belong together by their place, so row 2 shows values[2] of each
              // series.
              cell: ({ place }: { place: number }) => values[place],
            })),
          ]}
        />
      </details>
    </section>
  )
}
