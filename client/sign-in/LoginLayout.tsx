/*
 * Draws the frame around the sign-in screens: a background picture, a logo that links home, the
 * screen named by `center`, and a footer that can offer one other language. In the footer, an
 * autorun picks the candidate language, waits for its texts and stores the outcome in a reactive
 * variable, from which the button is drawn. An empty string stands for "nothing to offer" all
 * along that path, and it hides the button.
 */
import { type JSX, Show } from 'solid-js'
import { loadTexts, shownLanguage, t } from '../foundation/language/texts'
import { getURL } from '../foundation/network/addresses'
import { settings } from '../foundation/settings'
import { autorun, ReactiveVar } from '../platform/reactivity'
import { Include, type TemplateName, template } from '../platform/templates'
import { languageOf, setLanguage, siteLanguage } from '../shell/document/language'
import './signIn.css'

/** The URL of an image that the administrator may have replaced. */
const asset = (name: 'Assets_logo' | 'Assets_background') => {
  // The empty object covers a setting without a value. Both addresses are then undefined, and the
  // callers draw no picture.
  const { url, defaultUrl } = settings.get(name) ?? {}
  const path = url || defaultUrl
  return path && getURL(path, { cdn: false })
}

/** The page around each sign-in screen. */
export const Backdrop = (props: { children: JSX.Element }) => {
  // A function, so that the setting is read again when the style is evaluated. JSON.stringify puts
  // the address in quotes and escapes it, so that a bracket or space in it cannot end the CSS
  // `url(...)` early.
  const picture = () => asset('Assets_background')
  return (
    <main class="sign-in" style={{ 'background-image': picture() && `url(${JSON.stringify(picture())})` }}>
      {props.children}
    </main>
  )
}

export const LoginHeader = template('loginHeader', {
  view: () => (
    <header>
      <Show when={asset('Assets_logo')}>
        {(address) => (
          <a href="./">
            <img class="sign-in__logo" src={address()} alt={settings.get('Site_Name')} />
          </a>
        )}
      </Show>
    </header>
  ),
})

/** The language to offer: the server's, or English if that is already in use. */
const otherLanguage = () => {
  // With the site in German, a reader of German is offered "en" and a reader of French is offered
  // "de". With both in English, the fallback "en" is already shown, so the result is empty.
  const site = languageOf(siteLanguage())
  const other = site === shownLanguage() ? 'en' : site
  return other === shownLanguage() ? '' : other
}

/** A language is offered only once its translations have loaded. */
const loadOffer = async (language: string) => {
  if (!language) return ''
  try {
    await loadTexts(language)
    return language
  } catch {
    // A failed load counts as no offer, so the autorun that awaits this does not reject.
    return ''
  }
}

const LoginFooter = template('loginFooter', {
  setup: () => {
    const suggestedLanguage = new ReactiveVar('')
    autorun(async () => {
      // Read before the first await, while the autorun is still running synchronously, so that a
      // change of language can run it again.
      const language = otherLanguage()
      const offer = await loadOffer(language)
      // The languages may have changed during the load. A slow answer for an earlier candidate is
      // dropped here instead of overwriting the newer one.
      if (language === otherLanguage()) suggestedLanguage.set(offer)
    })
    return {
      suggestedLanguage: () => suggestedLanguage.get(),
      // Passing `lng` asks for the label in the offered language rather than the one shown, which
      // fits the `lang` attribute of the button.
      languageVersion: () => t('Language_Version', { lng: suggestedLanguage.get() }),
      switchLanguage: () => setLanguage(suggestedLanguage.get()),
    }
  },
  view: (footer) => (
    <footer>
      <Show when={footer.suggestedLanguage()}>
        {(language) => (
          <button
            type="button"
            class="js-switch-language pn-button pn-button--link"
            lang={language()}
            onClick={footer.switchLanguage}
          >
            {footer.languageVersion()}
          </button>
        )}
      </Show>
    </footer>
  ),
})

const LoginLayout = template('loginLayout', {
  view: (_, data: { center?: TemplateName }) => (
    <Backdrop>
      <LoginHeader />
      <Include name={data.center} />
      <LoginFooter />
    </Backdrop>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    loginLayout: typeof LoginLayout
    loginFooter: typeof LoginFooter
  }
}
