import { ReactiveVar } from '../../platform/reactivity'
import { type DataFor, drawIn, Include, type TemplateName } from '../../platform/templates'
import { Toasts } from '../overlays/toasts'
import { Status } from '../widgets/Status'

interface Shown {
  template: TemplateName
  data: object
}

const shown = new ReactiveVar<Shown>({ template: 'main', data: { center: 'loading' } })

/** Makes a template the whole page. What is drawn already stays, and gets the new data. */
export const drawPage = <N extends TemplateName>(template: N, ...[data = {}]: DataFor<N>) =>
  shown.set({ template, data })

/** Draws a template in the main area, beside the sidebar. */
export const drawMain = <N extends TemplateName>(center: N, ...[data]: DataFor<N>) =>
  shown.set({ template: 'main', data: { ...data, center } })

const Page = () => (
  <>
    <Include name="alerts" />
    <Include name={shown.get().template} data={shown.get().data} otherwise={<Include name="PageNotFound" />} />
    <div class="pn-old connection-status">
      <Status />
    </div>
    <Toasts />
  </>
)

export const startPage = () => {
  drawIn(document.body, Page)
  document.getElementById('initial-page-loading')?.remove()
}
