import { ReactiveVar } from '../platform/reactivity'
import { Include } from '../platform/templates'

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

export const Page = () => <Include name={shown.get().template} data={shown.get().data} />
