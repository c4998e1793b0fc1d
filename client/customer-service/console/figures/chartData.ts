/** What a chart shows: a value for each label in every series. A doughnut has one series. */
export interface ChartData {
  labels: string[]
  /** Each is named by the key of its text. */
  series: { name: string; values: (number | null)[] }[]
}

export const zeroChart = (names: string[], labels: string[] = []): ChartData => ({
  labels,
  series: names.map((name) => ({ name, values: labels.map(() => 0) })),
})

/** Returns the data with one point set in every series. A new label goes to the end. */
export const updateChart = (chart: ChartData, label: string, point: (number | undefined)[]): ChartData => {
  const labels = chart.labels.includes(label) ? chart.labels : [...chart.labels, label]
  const place = labels.indexOf(label)
  return {
    labels,
    series: chart.series.map(({ name, values }, index) => ({
      name,
      values: values.toSpliced(place, 1, point[index] ?? null),
    })),
  }
}
