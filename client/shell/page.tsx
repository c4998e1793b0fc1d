import { render } from 'solid-js/web'
import { ReactiveVar } from '../platform/reactivity'
import { Include } from '../platform/templates'
import { AlertBar } from './alerts'
import { Toasts } from './toasts'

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
    <Include name={shown.get().template} data={shown.get().data} />
    <Toasts />
  </>
)

export const startPage = () => {
  render(Page, document.body)
  document.getElementById('initial-page-loading')?.remove()
}
