import { type JSX, Match, Show, Switch, splitProps, useContext } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { autorun, computed } from '../../platform/reactivity'
import { whenDrawn } from '../../platform/templates'
import { awaitField, EnterPanel } from '../overlays/keptKeys'
import { LoadFailed } from '../widgets/LoadFailed'
import { Loading } from '../widgets/Loading'
import { Notice } from '../widgets/Notice'
import type { AnyForm } from './createForm'
import './form.css'

interface Props extends Omit<JSX.FormHTMLAttributes<HTMLFormElement>, 'id'> {
  form: AnyForm
  /** Puts a star after the label of each changed field, as is done anyway while texts from an earlier visit show. */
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

const Offer = (props: { text: string; action: string; onChoose: () => void }) => (
  <Notice>
    {props.text}{' '}
    <button type="button" class="pn-button pn-button--small" onClick={props.onChoose}>
      {props.action}
    </button>
  </Notice>
)

/** Draws its fields once the form has loaded, and offers a retry if that fails. */
export const Form = (props: Props) => {
  const [own, attributes] = splitProps(props, ['form', 'markChanges', 'onlyByButton', 'class', 'children'])
  const enterPanel = useContext(EnterPanel)
  const isLoaded = computed(() => own.form.loaded())
  // What is typed before it has loaded is not for the room beside it. `Loading` goes on keeping that.
  if (enterPanel) awaitField()()
  autorun(() => {
    if (enterPanel && isLoaded()) whenDrawn(enterPanel)
  })
  return (
    <form
      id={own.form.id}
      class={`pn-form ${own.markChanges || own.form.restored() ? 'pn-form--mark-changes' : ''} ${own.class ?? ''}`}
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
        <Match when={isLoaded()}>
          <Show when={own.form.restored()}>
            <Offer text={t('Form_left_unfinished')} action={t('Reset')} onChoose={own.form.reset} />
          </Show>
          <Show when={own.form.hidesTexts()}>
            <Offer text={t('Form_changed_since')} action={t('Show_my_text')} onChoose={own.form.restoreAll} />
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
