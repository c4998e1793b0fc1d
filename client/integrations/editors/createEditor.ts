import { t } from '../../foundation/language/texts'
import { autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { type RouteName, router } from '../../platform/router'
import { equal } from '../../platform/store/values'
import { createForm, type Errors } from '../../shell/forms/createForm'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { toast } from '../../shell/overlays/toasts'
import { fetchIntegration, leaveIfMissing } from '../fetchIntegration'
import type { Integration, Kind, Sender } from '../records'
import { filled, type Values } from './values'

interface Options<V> {
  kind: Kind
  /** The key of the page's title. */
  title: string
  /** The name of the editor's own route. */
  route: RouteName
  /** Without a record, those of a new webhook. */
  valuesOf: (stored?: Integration) => V
  validate: (values: V) => Errors<V>
  add: (values: V) => Promise<Integration>
  update: (id: string, values: V) => Promise<unknown>
  remove: (id: string) => Promise<unknown>
}

/** What the two editors do alike. `data.id` names the stored webhook; without it, a new one is written. */
export const createEditor = <V extends Values>(data: { id?: string }, options: Options<V>) => {
  let added: Integration | undefined
  const form = createForm<V>({
    keptAs: () => [options.title, data.id],
    load: () => (data.id ? fetchIntegration(options.kind, data.id).then(options.valuesOf) : options.valuesOf()),
    validate: options.validate,
    withToasts: true,
    async save(values) {
      const { _id } = values
      if (_id) await options.update(_id, values)
      else added = await options.add(values)
      toast.success(t(_id ? 'Integration_updated' : 'Integration_added'))
    },
    onSaved: () => data.id || router.go(options.route, { id: added?._id }, {}, { replace: true }),
  })

  leaveIfMissing(form.loadError)

  const sender = new ReactiveVar<Sender>({ username: '' })
  /** Runs when a field is left: at every key, the preview would fetch half-typed addresses. */
  const updateExamples = () => {
    if (!form.loaded()) return
    const typed = { username: '', ...filled(form.values(), 'username', 'alias', 'emoji', 'avatar') }
    if (!equal(typed, sender.get())) sender.set(typed)
  }
  autorun(() => {
    if (form.loaded()) nonreactive(updateExamples)
  })

  return {
    form,
    sender: () => sender.get(),
    updateExamples,
    remove: (id: string) =>
      confirmDeletion({
        name: form.stored().name,
        remove: () => options.remove(id).then(form.reset),
        leadsTo: 'admin-integrations',
        done: t('Your_entry_has_been_deleted'),
        timer: 1000,
      }),
  }
}
