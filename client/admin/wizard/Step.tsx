/*
 * Gives every wizard step the same frame: a numbered heading, the fields passed as children, and
 * the buttons to go back and on. A submit runs the step's own onSubmit through a guard that also
 * disables both buttons meanwhile, and errors go to the common handler. The step doesn't advance
 * by itself; that is up to onSubmit.
 */
import { Button, ButtonGroup, FieldGroup, Headline } from '@parlonet/quenra'
import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { autorun, computed } from '../../platform/reactivity'
import { oneAtATime } from '../../platform/requests'
import { whenDrawn } from '../../platform/templates'
import { handleError } from '../../shell/errors'

export interface StepProps {
  step: number
  title: string
  active: boolean
}

interface Props extends StepProps {
  /** False while the fields are still placeholders. */
  ready?: boolean
  /**
   * Left out, it counts as true: only an explicit false disables the button.
   */
  isContinueEnabled?: boolean
  /** What it throws is shown to the user. */
  onSubmit: () => Promise<unknown>
  /**
   * Without it there is no back button.
   */
  onBack?: () => void
  children: JSX.Element
}

/** The form of one step, with its heading and buttons. */
export const Step = (props: Props) => {
  let form!: HTMLFormElement
  const submission = oneAtATime(() => props.onSubmit().catch(handleError))
  // Waits for the real fields as well, because focusing while placeholders are shown would find no
  // input.
  const isShown = computed(() => props.active && props.ready !== false)
  autorun(() => {
    if (isShown()) whenDrawn(() => form.querySelector<HTMLElement>('input, select')?.focus())
  })
  return (
    <form
      ref={form}
      class="SetupWizard__Step"
      classList={{ 'SetupWizard__Step--active': props.active, 'SetupWizard__Step--working': submission.running() }}
      data-qa={props.active ? 'active-step' : undefined}
      novalidate
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and load the page anew.
        event.preventDefault()
        submission.run()
      }}
    >
      <header class="SetupWizard__StepHeader">
        <p>
          {t('Step')} {props.step}
        </p>
        <Headline is="h2">{props.title}</Headline>
      </header>
      <FieldGroup>{props.children}</FieldGroup>
      <ButtonGroup align="end">
        <Show when={props.onBack}>
          <Button
            type="button"
            data-qa="previous-step"
            disabled={submission.running()}
            onClick={() => props.onBack?.()}
          >
            {t('Back')}
          </Button>
        </Show>
        <Button
          primary
          type="submit"
          data-qa="next-step"
          disabled={submission.running() || props.isContinueEnabled === false}
        >
          {t('Continue')}
        </Button>
      </ButtonGroup>
    </form>
  )
}
