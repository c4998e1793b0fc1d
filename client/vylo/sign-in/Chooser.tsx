/*
 * Lets a user with several organisations choose the one to work in. The view follows the profile's
 * roles: a note while they load, then a button for each organisation, or a link to the platform if
 * there are none. A choice is stored and handed to the index, which leads on from there.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { askToLogOut } from '../../shell/login/logOut'
import { Icon } from '../../shell/look/Icon'
import { config } from '../config'
import { chooseOrganization } from '../currentRole'
import { redirect } from '../navigation'
import { distinctRoles, hasNoRoles, organizationName, pictureOf, profileOf } from '../organizations'
import { Card } from './Card'

const Chooser = template('vyloOrganization', {
  setup: () => ({
    // An empty list counts as loaded; only a profile without roles, or no profile yet, keeps the
    // note up.
    loadingRoles: () => !profileOf()?.roles,
    noRoles: hasNoRoles,
    // This runs while the profile is still loading too, and the view reads the length of what
    // comes back.
    roles: () => distinctRoles(profileOf()?.roles),
    choose(id: number) {
      chooseOrganization(id)
      // The choice must be stored first: the index sends whoever has a platform profile but no
      // current organisation to the choice again.
      redirect('index')
    },
  }),
  // Logout stands outside the conditions, so that a user without an organisation, or one whose
  // roles don't arrive, can still leave.
  view: (chooser) => (
    <Card heading={t(chooser.noRoles() ? 'YOU_ARE_NOT_PART_OF_ANY_ORGANIZATION' : 'SELECT_AN_ORGANIZATION')}>
      <Show when={chooser.loadingRoles()}>
        <p class="sign-in__note" role="status">
          {t('Loading...')}
        </p>
      </Show>
      <Show when={chooser.roles().length > 0}>
        <ul class="vylo-organizations">
          <For each={chooser.roles()}>
            {({ organization }) => (
              <li>
                <button
                  type="button"
                  class="vylo-organizations__organization"
                  data-organization-id={organization.id}
                  onClick={() => chooser.choose(organization.id)}
                >
                  <Show when={pictureOf(organization)}>{(picture) => <img src={picture()} alt="" />}</Show>
                  <bdi>{organizationName(organization)}</bdi>
                  <Icon name="right-dir" />
                </button>
              </li>
            )}
          </For>
        </ul>
      </Show>
      <Show when={chooser.noRoles()}>
        <a class="pn-button pn-button--primary go-to-cvp" href={config.CVP_HOME_URL} target="_top">
          {t('GO_TO_CVP')}
        </a>
      </Show>
      <button type="button" class="pn-button logout" onClick={askToLogOut}>
        {t('Logout')}
      </button>
    </Card>
  ),
})

/**
 * Adds the template to the shared interface, so that its name is known to the type checker.
 */
declare module '../../platform/templates' {
  interface Templates {
    vyloOrganization: typeof Chooser
  }
}
