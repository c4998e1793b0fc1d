import { ReactiveVar } from '../../platform/reactivity'
import { drawIn, Include } from '../../platform/templates'
import { AlertBar } from '../overlays/alerts'
import { Toasts } from '../overlays/toasts'
import { PageNotFound } from '../pages/PageNotFound'

interface Shown {
  template: string
  data: object
}

const shown = new ReactiveVar<Shown>({ template: 'main', data: { center: 'loading' } })

/**
 * Makes a template the whole page; `main` is the frame around the template named by `center`. What is drawn already
 * stays, and gets the new data.
 */
export const drawPage = (template: string, data: object = {}) => shown.set({ template, data })

const Page = () => (
  <>
    <AlertBar />
    <Include name={shown.get().template} data={shown.get().data} otherwise={<PageNotFound />} />
    <Toasts />
  </>
)

export const startPage = () => {
  drawIn(document.body, Page)
  document.getElementById('initial-page-loading')?.remove()
}
