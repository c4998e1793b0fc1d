/*
 * Draws an app's dialog and carries what the user does in it to the app. `shown` holds the latest
 * interaction and `values` what has been entered; errors and updates arrive through `viewEvents`
 * under the view's id. Actions, submission and cancelling go out through the functions of
 * `ActionManager`, which also closes the dialog once the app has answered. A wish to leave comes
 * in as a dismissal, and that sends the cancellation.
 */
import { Button, ButtonGroup, Modal } from '@parlonet/quenra'
import { createEffect, createMemo, createSignal, createUniqueId, on, onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { getURL } from '../../foundation/network/addresses'
import { shareBudget } from '../../messages/text/budget'
import { isComposing } from '../../platform/composing'
import { afterFlush } from '../../platform/reactivity'
import { oneAtATime } from '../../platform/requests'
import { fillSlot } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { refuseUnreadable } from '../../shell/forms/Form'
import { tabStops } from '../../shell/overlays/focus'
import { takeFocus } from '../../shell/overlays/keptKeys'
import { UIKitIncomingInteractionContainerType, UIKitInteractionType } from '../protocol'
import { dismissals, triggerBlockAction, triggerCancel, triggerSubmitView, viewEvents } from './ActionManager'
import { kitContext, type Report } from './kitContext'
import type { Interaction, View } from './model'
import { UiKitModal } from './renderer'
import { plainText } from './texts'
import { createViewValues } from './viewValues'

/**
 * Prefers the first field that is invalid or lies within an `.invalid` element, then the first
 * stop, then the dialog itself, so that the keys have a place even in a dialog without controls.
 */
const focusField = (dialog: HTMLElement) => {
  const stops = tabStops(dialog)
  takeFocus(stops.find((stop) => stop.matches(':invalid, .invalid *')) ?? stops[0] ?? dialog)
}

/** An app's dialog. The modal service keeps Tab inside it, and returns the focus when it closes. */
fillSlot('ModalBlock', {
  setup: (data, instance) => {
    const { dismiss, ...opened } = data as Interaction & { viewId: string; view: View; dismiss: () => void }
    const { viewId, appId } = opened
    shareBudget()
    const [shown, setShown] = createSignal<Interaction>({ ...opened })
    // The memo passes on a change only if `errors` is another object, so an update without errors,
    // after a view without any, doesn't run the focus effect below.
    const errors = createMemo(() => shown().errors)
    const values = createViewValues()
    values.seed(opened.view?.blocks)

    onCleanup(
      viewEvents.on(viewId, (interaction: Interaction) => {
        // Errors leave the blocks as they are; an update replaces the whole interaction, and so
        // drops errors that it doesn't repeat.
        if (interaction.type === UIKitInteractionType.ERRORS)
          return setShown({ ...shown(), errors: interaction.errors })
        values.seed(interaction.view?.blocks)
        setShown(interaction)
        // The update may have removed the control that had the focus, and keys work only within the dialog.
        afterFlush(() => document.activeElement === document.body && instance.element && focusField(instance.element))
      }),
    )

    /** Apps get back the view that they opened the dialog with, whatever updates followed. */
    const view = () => ({ ...opened.view, id: viewId, state: values.state() })
    // A field whose input can't be read stops the submission, for instance a half-typed date. A
    // failed submission ends in `handleError`, and the dialog stays open.
    const submit = oneAtATime(async () => {
      if (!refuseUnreadable(instance.element!)) await triggerSubmitView({ appId, view: view() }).catch(handleError)
    })
    const cancel = oneAtATime((isCleared?: true) =>
      triggerCancel({ appId, view: view(), isCleared }).catch(handleError),
    )

    onCleanup(dismissals.on(viewId, () => cancel.run(true)))

    // Runs once at the start too, so this also sets the first focus. It waits for the flush
    // because the error marks must be in the page before `focusField` looks for them.
    createEffect(on(errors, () => afterFlush(() => instance.element && focusField(instance.element))))

    const surface = {
      action(report: Report) {
        // A select among the actions must not submit its initial value once another is chosen.
        if (values.get(report.actionId) !== undefined) values.set(report)
        const container = { type: UIKitIncomingInteractionContainerType.VIEW, id: viewId }
        return triggerBlockAction({ ...report, appId: report.appId ?? shown().appId, mid: opened.mid, container })
      },
      state: values.set,
      fieldValue: values.get,
      // Apps may send anything as `errors`, so only strings count: with { day: 'Too late', time: 5
      // } the field `day` has an error and `time` has none.
      fieldError: (actionId = '') => (typeof errors()?.[actionId] === 'string' ? errors()?.[actionId] : undefined),
    }

    const onKeyDown = (event: KeyboardEvent) => {
      // A closed list lets Escape pass, but has prevented its default, so the modal service leaves it alone.
      if (event.key === 'Escape' && event.defaultPrevented) dismiss()
      // Enter submits from a one-line field. In a textarea it starts a new line, and a control
      // that has used the key itself has prevented its default.
      const submits = event.key === 'Enter' && event.target instanceof HTMLInputElement && !event.defaultPrevented
      if (isComposing(event) || !submits) return
      event.preventDefault()
      // The key that sent the command may still be held down.
      if (!event.repeat) submit.run()
    }

    return { id: `modal_id_${createUniqueId()}`, shown, surface, submit, cancel, onKeyDown }
  },
  view: ({ id, shown, surface, submit, cancel, onKeyDown }) => (
    <Modal
      open
      id={id}
      className="app-dialog"
      tabIndex={-1}
      aria-modal="true"
      aria-labelledby={`${id}-title`}
      aria-busy={cancel.running()}
      onKeyDown={onKeyDown}
    >
      <Modal.Header>
        <Modal.Thumb url={getURL(`/api/apps/${encodeURIComponent(shown().appId ?? '')}/icon`)} />
        <Modal.Title id={`${id}-title`}>{plainText(shown().view?.title)}</Modal.Title>
        <Modal.Close className="js-close" tabIndex={-1} aria-label={t('Close')} />
      </Modal.Header>
      <Modal.Content>
        <form
          novalidate
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and leave the page.
            event.preventDefault()
            submit.run()
          }}
        >
          <kitContext.Provider value={surface}>
            <UiKitModal blocks={shown().view?.blocks} />
          </kitContext.Provider>
        </form>
      </Modal.Content>
      <Modal.Footer>
        <ButtonGroup align="end">
          <Show when={shown().view?.close}>
            {(close) => <Button onClick={() => cancel.run()}>{plainText(close().text)}</Button>}
          </Show>
          <Show when={shown().view?.submit}>
            {(button) => (
              <Button primary aria-busy={submit.running()} onClick={submit.run}>
                {plainText(button().text)}
              </Button>
            )}
          </Show>
        </ButtonGroup>
      </Modal.Footer>
    </Modal>
  ),
})
