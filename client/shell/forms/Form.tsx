import { type JSX, Match, Switch, splitProps } from 'solid-js'
import { LoadFailed } from '../widgets/LoadFailed'
import { Loading } from '../widgets/Loading'
import type { AnyForm } from './createForm'
import './form.css'

interface Props extends Omit<JSX.FormHTMLAttributes<HTMLFormElement>, 'id'> {
  form: AnyForm
  /** Puts a star after the label of each changed field. */
  markChanges?: boolean
}

/** What a field holds may be none of its kind, such as half a date: it reads as empty, and only the browser can tell. */
const findUnreadable = (form: HTMLFormElement) =>
  Array.from(form.querySelectorAll('input')).find((input) => input.validity.badInput)

/** Draws its fields once the form has loaded, and offers a retry if that fails. */
export const Form = (props: Props) => {
  const [own, attributes] = splitProps(props, ['form', 'markChanges', 'class', 'children'])
  return (
    <form
      id={own.form.id}
      class={`pn-form ${own.markChanges ? 'pn-form--mark-changes' : ''} ${own.class ?? ''}`}
      novalidate
      onSubmit={(event) => {
        event.preventDefault()
        const unreadable = findUnreadable(event.currentTarget)
        if (unreadable) unreadable.reportValidity()
        else own.form.submit()
      }}
      {...attributes}
    >
      <Switch fallback={<Loading />}>
        <Match when={own.form.loaded()}>{own.children}</Match>
        <Match when={own.form.loadError()}>
          <LoadFailed error={own.form.loadError()} onRetry={own.form.reload} />
        </Match>
      </Switch>
    </form>
  )
}
