/*
 * Builds the page for choosing an avatar and registers it as a template. It offers the user's
 * initials, a file, an address, the pictures found by createSuggestions, and logins to services
 * that might supply one. Initials, addresses and suggestions go straight to applyAvatar, whereas a
 * file takes two steps: choosing it makes a preview, and a second button uploads it. The typed
 * address and the chosen file are reactive variables made in setup, so they belong to one showing
 * of the page.
 */
import { For, type JSX, Show } from 'solid-js'
import { fileUploadHandler } from '../../files/upload/uploader'
import { ownUser } from '../../foundation/data/collections'
import { callbacks } from '../../foundation/hooks'
import type { IconName } from '../../foundation/icons'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { oneAtATime } from '../../platform/requests'
import { template } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { readAvatar } from '../../shell/forms/avatarChoice'
import { FileButton } from '../../shell/forms/FileField'
import { TextField } from '../../shell/forms/TextField'
import { Avatar } from '../../shell/look/Avatar'
import { Icon } from '../../shell/look/Icon'
import { toast } from '../../shell/overlays/toasts'
import { Page, PageContent } from '../../shell/pages/Page'
import './avatarPrompt.css'
import { applyAvatar, createSuggestions, reportAvatarSet } from './avatars'

/**
 * Sets the order of both the suggested pictures and the login buttons. The view puts gravatar in
 * front for the suggestions alone, so it gets no login button.
 */
const loginServices = ['facebook', 'google', 'github', 'gitlab', 'linkedin', 'twitter']

/**
 * Failures are not handled here but passed on as a rejection, which the caller in setup gives to
 * handleError.
 */
const uploadAvatar = async (file: File) => {
  // Imported on demand, so the table of file types is loaded only when somebody uploads.
  const { mime } = await import('../../shell/fileTypes')
  // The type found by the file's name goes before the one the browser reports, which is used only
  // when the lookup gives null or undefined.
  const meta = { name: file.name, size: file.size, type: mime.lookup(file.name) ?? file.type }
  // Success is reported only after the upload has finished with a truthy result.
  if (await fileUploadHandler('Avatars', meta, file).start()) reportAvatarSet('upload')
}

const Placeholder = (props: { icon: IconName }) => (
  <div class="avatar avatar-prompt__placeholder">
    <Icon name={props.icon} />
  </div>
)

/**
 * The type keeps a click from submitting a surrounding form. Props are spread last, so a caller
 * can replace the type or the class.
 */
const Button = (props: JSX.ButtonHTMLAttributes<HTMLButtonElement>) => (
  <button type="button" class="pn-button" {...props} />
)

/** A page on which each choice of a picture takes effect at once. */
const AvatarPrompt = template('avatarPrompt', {
  setup: () => {
    const url = new ReactiveVar('')
    const chosen = new ReactiveVar<{ file: File; preview: string } | undefined>(undefined)
    return {
      url,
      suggestions: createSuggestions(),
      initials: () => `@${ownUser()?.username}`,
      chosen: () => chosen.get(),
      chooseFile: (file: File) =>
        readAvatar(file, ({ blob }) => {
          // Keeps the file beside its preview because they serve different ends: the preview is
          // only shown, and the upload button sends the file itself. A later choice replaces both
          // together.
          chosen.set({ file, preview: blob })
          callbacks.run('userAvatarSet', 'upload')
        }),
      upload: oneAtATime((file: File) => uploadAvatar(file).catch(handleError)),
      applyInitials: () => applyAvatar({ service: 'initials', blob: '' }),
      applyUrl() {
        // Trimming serves the test only, so a text of blanks gets the error message, while any
        // other text is passed on as it was typed.
        if (url.get().trim()) applyAvatar({ service: 'url', blob: url.get(), contentType: '' })
        else toast.error(t('Please_enter_value_for_url'))
      },
    }
  },

  // While an upload runs, its button is only marked with aria-disabled, which does not stop clicks
  // in a browser, so it is still up to the request wrapper to deal with a second one. Suggestions
  // and logins wait for ready(), and a loading line stands in until then. A service without a
  // suggestion yields an empty array, which flatMap drops, so no blank entry appears.
  view: (page) => (
    <Page title={t('Select_an_avatar')}>
      <PageContent>
        <div class="pn-column avatar-prompt">
          <p>{t('Select_service_to_login')}</p>
          <ul>
            <li>
              <Avatar username={page.initials()} />
              <Button onClick={page.applyInitials}>{t('Use_initials_avatar')}</Button>
            </li>
            <li>
              <Show when={page.chosen()} fallback={<Placeholder icon="upload" />}>
                {(chosen) => <Avatar url={chosen().preview} />}
              </Show>
              <FileButton class="pn-button" accept="image/*" onChoose={page.chooseFile}>
                {t('Select_file')}
              </FileButton>
              <Show when={page.chosen()}>
                {(chosen) => (
                  <Button aria-disabled={page.upload.running()} onClick={() => page.upload.run(chosen().file)}>
                    {t('Use_uploaded_avatar')}
                  </Button>
                )}
              </Show>
            </li>
            <li>
              <Placeholder icon="permalink" />
              <TextField
                id="avatarurl"
                verbatim
                inputmode="url"
                placeholder="https://"
                aria-label={t('Use_url_for_avatar')}
                value={page.url.get()}
                onChange={(text) => page.url.set(text)}
              />
              <Button onClick={page.applyUrl}>{t('Use_url_for_avatar')}</Button>
            </li>
            <Show when={page.suggestions.ready()} fallback={<li>{t('Loading_suggestion')}</li>}>
              <For each={['gravatar', ...loginServices].flatMap((service) => page.suggestions.of(service) ?? [])}>
                {(suggestion) => (
                  <li>
                    <Avatar url={suggestion.blob} />
                    <Button onClick={() => applyAvatar(suggestion)}>
                      {t('Use_service_avatar', suggestion.service)}
                    </Button>
                  </li>
                )}
              </For>
              <For each={loginServices.filter(page.suggestions.offersLogin)}>
                {(service) => (
                  <li>
                    <Placeholder icon="user" />
                    <Button onClick={() => page.suggestions.logIn(service)}>{t('Login_with', service)}</Button>
                  </li>
                )}
              </For>
            </Show>
          </ul>
        </div>
      </PageContent>
    </Page>
  ),
})

declare module '../../platform/templates' {
  // Merges the template's type into the shared interface, so the key must equal the name passed to
  // template() above.
  interface Templates {
    avatarPrompt: typeof AvatarPrompt
  }
}
