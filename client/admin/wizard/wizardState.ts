/*
 * Keeps the wizard's position and its fields for as long as the wizard runs. The position starts
 * from the address, is corrected by whether someone is signed in, and is then written back to the
 * address. The fields come from one server call, are handed out step by step, and are updated
 * locally after each save.
 */
import { settings } from '../../foundation/settings'
import { accounts } from '../../platform/accounts'
import { autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { router } from '../../platform/router'
import type { PrivateSetting } from '../settings/records'

export interface WizardSetting extends Pick<PrivateSetting, '_id' | 'type' | 'i18nLabel' | 'value' | 'values'> {
  wizard?: { step: number; order: number }
}

declare module '../../platform/methods' {
  interface Methods {
    getSetupWizardParameters(): { settings?: WizardSetting[] } | undefined
  }
}

export const finalStep = 'final'
const lastNumberedStep = 3

type StepId = number | typeof finalStep

/**
 * "final" stays as it is, "3" gives 3, and a missing, unreadable, zero or negative step gives 1.
 */
const parseStep = (parameter = ''): StepId =>
  parameter === finalStep ? finalStep : Math.max(Number.parseInt(parameter, 10) || 1, 1)

/** The current step, which the address follows, and the settings that the server wants filled in. */
export const createWizardState = () => {
  const step = new ReactiveVar(parseStep(nonreactive(() => router.param('step'))))
  const stored = new ReactiveVar<WizardSetting[]>([])

  // The first step creates the administrator, and all others need one.
  const currentStep = computed(() => {
    if (!accounts.userId()) return 1
    return step.get() === 1 ? 2 : step.get()
  })
  // Runs again when the user or the step changes. Signing out goes back to step 1; signing in
  // there makes the current step 2. Replacing the address keeps the steps out of the browser's
  // history.
  autorun(() => {
    if (!accounts.userId()) step.set(1)
    router.go('setup-wizard', { step: currentStep() }, {}, { replace: true })
  })

  realtime.call('getSetupWizardParameters').then(
    (answer) => stored.set(answer?.settings ?? []),
    // The steps can be passed without their fields.
    () => {},
  )

  return {
    currentStep,

    settingsOf: (number: number) =>
      stored
        .get()
        .filter(({ wizard, type }) => wizard?.step === number && ['string', 'select', 'language'].includes(type))
        .sort((a, b) => a.wizard!.order - b.wizard!.order),

    async save(changes: { _id: string; value: string }[]) {
      await settings.batchSet(changes)
      // Reached only if the server took the changes, since a failed batchSet throws first.
      // Settings without a change are copied as they were.
      stored.set(stored.get().map((setting) => ({ ...setting, ...changes.find(({ _id }) => _id === setting._id) })))
    },

    goToPreviousStep: () => step.set(Number(currentStep()) - 1),
    // Counts from currentStep, because step can still be 1 while 2 is shown. Counting from step
    // would then give 2 again and stay there. After 3 comes the final step.
    goToNextStep: () => step.set(currentStep() === lastNumberedStep ? finalStep : Number(currentStep()) + 1),
  }
}

export type WizardState = ReturnType<typeof createWizardState>
