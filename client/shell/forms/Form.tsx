import { type JSX, Match, Show, Switch, splitProps } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { LoadFailed } from '../widgets/LoadFailed'
import { Loading } from '../widgets/Loading'
import { Notice } from '../widgets/Notice'
import type { AnyForm } from './createForm'
import './form.css'

interface Props extends Omit<JSX.FormHTMLAttributes<HTMLFormElement>, 'id'> {
  form: AnyForm
  /** Puts a star after the label of each changed field. */
  markChanges?: boolean
  /** For what can't be taken back: Enter in a field doesn't send the form. */
  onlyByButton?: boolean
}

/**
 * Points at a field that holds none of its kind, such as half a date or a name that isn't chosen, and returns whether
 * there is one. Its value reads as empty, so only its element can tell.
 */
export const refuseUnreadable = (form: Element) => {
  const unreadable = Array.from(form.querySelectorAll('input')).find(
    (input) => input.validity.badInput || input.matches('.pn-tags__input:invalid'),
  )
  unreadable?.reportValidity()
  return unreadable !== undefined
}

/** Draws its fields once the form has loaded, and offers a retry if that fails. */
export const Form = (props: Props) => {
  const [own, attributes] = splitProps(props, ['form', 'markChanges', 'onlyByButton', 'class', 'children'])
  return (
    <form
      id={own.form.id}
      class={`pn-form ${own.markChanges ? 'pn-form--mark-changes' : ''} ${own.class ?? ''}`}
      novalidate
      onKeyDown={(event) => {
        const isInField = event.target instanceof HTMLInputElement
        if (own.onlyByButton && event.key === 'Enter' && isInField) event.preventDefault()
      }}
      onSubmit={(event) => {
        event.preventDefault()
        if (!refuseUnreadable(event.currentTarget)) own.form.submit()
      }}
      {...attributes}
    >
      <Switch fallback={<Loading />}>
        <Match when={own.form.loaded()}>
          <Show when={own.form.restored()}>
            <Notice>
              {t('Form_left_unfinished')}{' '}
              <button type="button" class="pn-button pn-button--small" onClick={own.form.reset}>
                {t('Reset')}
              </button>
            </Notice>
          </Show>
          {own.children}
        </Match>
        <Match when={own.form.loadError()}>
          <LoadFailed error={own.form.loadError()} onRetry={own.form.reload} />
        </Match>
      </Switch>
    </form>
  )
}
