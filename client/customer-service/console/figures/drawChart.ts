/*
 * Draws line and doughnut charts with Chart.js and hands back a small control for each. The caller
 * gives a canvas, then calls `show` whenever there is new data and `destroy` at the end. Charts
 * start without datasets; the first `show` creates them with their style, and later ones reuse
 * them.
 */
import {
  ArcElement,
  CategoryScale,
  Chart,
  DoughnutController,
  Legend,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
} from 'chart.js'
import { t } from '../../../foundation/language/texts'
import type { ChartData } from './chartData'

// Chart.js draws only with registered parts: a chart type whose controller is missing here throws
// when it is created.
Chart.register(
  ArcElement,
  CategoryScale,
  DoughnutController,
  Legend,
  LinearScale,
  LineController,
  LineElement,
  PointElement,
  Tooltip,
)
Chart.defaults.font.family = getComputedStyle(document.body).fontFamily

/**
 * A line takes the colour at its series' index, a doughnut slice the one at its own place. A fifth
 * line would find no colour.
 */
const palette = ['#2de0a5', '#ffd21f', '#f5455c', '#cbced1']

export interface LineOptions {
  legends?: boolean
  anim?: boolean
  smallTicks?: boolean
}

const small = { size: 11 }
const legendLabels = { boxWidth: 20, font: small }
const tooltip = { mode: 'point', displayColors: false } as const

/**
 * Animation is switched off if the caller doesn't want it or the user prefers reduced motion,
 * which is looked up once, when the chart is created. Hover effects are immediate in either case.
 */
const common = (animated: boolean) => ({
  maintainAspectRatio: false,
  transitions: { active: { animation: { duration: 0 } } },
  ...((!animated || matchMedia('(prefers-reduced-motion: reduce)').matches) && { animation: false as const }),
})

/** Keeps the datasets that the chart has, so that their points move and hidden ones stay hidden. */
const control = (chart: Chart<'line'> | Chart<'doughnut'>, style: (index: number) => object) => ({
  show({ labels, series }: ChartData) {
    const { data } = chart
    data.labels = [...labels]
    // `style` is used only for a series that has no dataset yet. The values are copied, so the
    // chart never holds the caller's arrays.
    data.datasets = series.map(({ name, values }, index) =>
      Object.assign(data.datasets[index] ?? style(index), { label: t(name), data: [...values] }),
    ) as never
    chart.update()
  },
  destroy: () => chart.destroy(),
})

export const drawLineChart = (
  canvas: HTMLCanvasElement,
  { legends = false, anim = false, smallTicks }: LineOptions,
) => {
  // Both axes share this. A precision of 0 keeps fractions out of the tick labels, as on a scale
  // of chats.
  const axis = { grid: { color: 'rgba(0, 0, 0, 0.03)' }, ticks: { precision: 0, ...(smallTicks && { font: small }) } }
  const chart = new Chart(canvas, {
    type: 'line',
    data: { datasets: [] },
    options: {
      ...common(anim),
      layout: { padding: { top: 10 } },
      scales: { x: axis, y: { ...axis, beginAtZero: true } },
      plugins: { tooltip, legend: { display: legends, labels: legendLabels } },
    },
  })
  return control(chart, (index) => ({ borderColor: palette[index], backgroundColor: palette[index], borderWidth: 3 }))
}

export const drawDoughnutChart = (canvas: HTMLCanvasElement) => {
  const chart = new Chart(canvas, {
    type: 'doughnut',
    data: { datasets: [] },
    options: { ...common(true), plugins: { tooltip, legend: { position: 'right', labels: legendLabels } } },
  })
  return control(chart, () => ({ backgroundColor: palette, borderWidth: 0 }))
}
