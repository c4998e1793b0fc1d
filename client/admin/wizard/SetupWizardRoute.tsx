/*
 * Decides who gets to see the setup wizard, and lays out its side bar and steps. An autorun in the
 * setup weighs the wizard setting, the login and the user's role, then either admits the visitor
 * or goes home. Once admitted, the page creates one wizard state that the two settings steps share
 * and that tells which step is active. After the last step the final page takes the place of
 * everything else.
 */
import { Box, Headline, Tile } from '@parlonet/quenra'
import { Index, Show } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { isSyncReady } from '../../foundation/users/ownUser'
import { hasRole } from '../../foundation/users/permissions'
import { accounts } from '../../platform/accounts'
import { autorun, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { router } from '../../platform/router'
import { fillSlot } from '../../platform/templates'
import { AdminUserInformationStep } from './AdminUserInformationStep'
import { FinalStep } from './FinalStep'
import { SettingsBasedStep } from './SettingsBasedStep'
import './wizard.css'
import { createWizardState, finalStep } from './wizardState'

/** Shows the wizard to whoever may set the server up, and sends everybody else home. */
fillSlot('SetupWizardRoute', {
  setup: () => {
    const admitted = new ReactiveVar(false)
    // Runs again with every change of the setting, the login or the user's data, so it also leads
    // away from the wizard once the setting is "completed". `admitted` is read nonreactively
    // because this same function sets it.
    autorun(() => {
      const state = settings.get('Show_Setup_Wizard')
      const userId = accounts.userId()
      // No decision is made until the setting and, after a login, the user's own data have
      // arrived. Deciding earlier could send an administrator home because the role isn't known
      // yet.
      if (!state || (userId && !(isSyncReady.get() && ownUser()?.status))) return
      // The first step ends "pending" a moment before it logs in.
      const mayStay = userId ? hasRole(userId, 'admin') : state === 'pending' || nonreactive(() => admitted.get())
      // "completed" leads home even for an administrator. The address is replaced in the history,
      // so that the back button doesn't return to the wizard just to be sent away again.
      if (mayStay && state !== 'completed') admitted.set(true)
      else router.go('home', {}, {}, { replace: true })
    })
    return { admitted: () => admitted.get() }
  },
  view: ({ admitted }) => (
    <Show when={admitted()}>
      <SetupWizardPage />
    </Show>
  ),
})

const SetupWizardPage = () => {
  const wizard = createWizardState()
  const titles = () => [t('Admin_Info'), t('Organization_Info'), t('Server_Info')]
  // Steps count from 1 and titles from 0, so step 2 takes titles()[1]. All three steps are drawn
  // together, and `active` alone sets the current one apart.
  const heading = (step: number) => ({ step, title: titles()[step - 1], active: wizard.currentStep() === step })
  return (
    <Box className="SetupWizard" data-qa="setup-wizard">
      <Show when={wizard.currentStep() !== finalStep} fallback={<FinalStep />}>
        <SideBar titles={titles()} currentStep={Number(wizard.currentStep())} />
        <main class="SetupWizard__wrapper">
          <Tile is="section" className="SetupWizard__steps">
            <AdminUserInformationStep {...heading(1)} />
            <SettingsBasedStep {...heading(2)} wizard={wizard} />
            <SettingsBasedStep {...heading(3)} wizard={wizard} />
          </Tile>
        </main>
      </Show>
    </Box>
  )
}

/**
 * With currentStep 2, the first entry is marked as past, the second as active and the third not at
 * all.
 */
const SideBar = (props: { titles: string[]; currentStep: number }) => (
  <aside class="SetupWizard__SideBar">
    <header class="SetupWizard__SideBar-header">
      <img class="SetupWizard__SideBar-headerLogo" src="images/logo/logo.svg" alt="Parlonet" />
      <span class="SetupWizard__SideBar-headerTag">{t('Setup_Wizard')}</span>
    </header>
    <div class="SetupWizard__SideBar-content">
      <Headline level={2}>{t('Setup_Wizard')}</Headline>
      <p>{t('Setup_Wizard_Info')}</p>
      <ol class="SetupWizard__SideBar-steps">
        <Index each={props.titles}>
          {(title, index) => (
            <li
              class="SetupWizard__SideBar-step"
              classList={{
                'SetupWizard__SideBar-step--active': index + 1 === props.currentStep,
                'SetupWizard__SideBar-step--past': index + 1 < props.currentStep,
              }}
              aria-current={index + 1 === props.currentStep ? 'step' : undefined}
              data-number={index + 1}
            >
              {title()}
            </li>
          )}
        </Index>
      </ol>
    </div>
  </aside>
)
