/*
 * Draws the picture row of the profile form. When the setting forbids a change, the row holds just
 * the current picture; otherwise it is a chooser with the pictures that other services offer. A
 * picked suggestion goes to the parent through onChange and nothing is saved here, so the parent
 * decides when the choice takes effect. A service without a picture may show a login button
 * instead, and a successful login makes the suggestions load again, which brings back the loading
 * text for a moment.
 */
import { For, Match, Show, Switch } from 'solid-js'
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { router } from '../../platform/router'
import { AvatarChooser } from '../../shell/forms/AvatarChooser'
import type { AvatarChoice } from '../../shell/forms/avatarChoice'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { createSuggestions } from './avatars'

export const ProfilePicture = (props: { value?: AvatarChoice; onChange: (choice: AvatarChoice) => void }) => {
  // Solid runs a component's function once, so there is one set of suggestions for each mounted
  // row, and its request starts here.
  const suggestions = createSuggestions()
  // A function rather than a constant, so that the markup follows the user's record when it
  // arrives or changes.
  const username = () => ownUser()?.username ?? ''
  return (
    <Show
      when={settings.get('Accounts_AllowUserAvatarChange')}
      fallback={
        <div class="pn-input profile__picture">
          <span class="pn-input__label">{t('Profile_picture')}</span>
          <Avatar username={username()} />
        </div>
      }
    >
      <AvatarChooser
        username={username()}
        accept="image/png,image/x-png,image/gif,image/jpeg,image/svg+xml"
        value={props.value}
        onChange={props.onChange}
      >
        <Show
          when={suggestions.ready()}
          fallback={<span class="pn-input__description">{t('Loading_suggestion')}</span>}
        >
          <For each={suggestions.services()}>
            {(service) => (
              <Switch>
                <Match when={suggestions.of(service)}>
                  {(suggestion) => (
                    <button type="button" class="pn-tool" title={service} onClick={() => props.onChange(suggestion())}>
                      <Avatar url={suggestion().blob} />
                    </button>
                  )}
                </Match>
                <Match when={suggestions.offersLogin(service)}>
                  <button type="button" class="pn-button pn-button--small" onClick={() => suggestions.logIn(service)}>
                    <Icon name="login" />
                    {service}
                  </button>
                </Match>
              </Switch>
            )}
          </For>
        </Show>
        <a class="profile__more-pictures" href={router.path('account', { group: 'avatar' })}>
          {t('Select_an_avatar')}
        </a>
      </AvatarChooser>
    </Show>
  )
}
