import { type JSX, Show } from 'solid-js'
import { loadTexts, shownLanguage, t } from '../foundation/language/texts'
import { getURL } from '../foundation/network/addresses'
import { settings } from '../foundation/settings'
import { autorun, ReactiveVar } from '../platform/reactivity'
import { Include, type TemplateName, template } from '../platform/templates'
import { languageOf, setLanguage } from '../shell/page/language'
import './signIn.css'

/** The address of a picture that the administrator may have replaced. */
const asset = (name: 'Assets_logo' | 'Assets_background') => {
  const { url, defaultUrl } = settings.get(name) ?? {}
  const path = url || defaultUrl
  return path && getURL(path, { cdn: false })
}

/** The page around each screen of the way in. */
export const Backdrop = (props: { children: JSX.Element }) => {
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

/** From any language to the server's own, and from that to English. */
const otherLanguage = () => {
  const site = languageOf(settings.get('Language') ?? '')
  const other = site === shownLanguage() ? 'en' : site
  return other === shownLanguage() ? '' : other
}

/** A language is offered once its texts are here, if there are any. */
const bring = async (language: string) => {
  if (!language) return ''
  try {
    await loadTexts(language)
    return language
  } catch {
    return ''
  }
}

const LoginFooter = template('loginFooter', {
  setup: () => {
    const suggestedLanguage = new ReactiveVar('')
    autorun(async () => {
      const language = otherLanguage()
      const offer = await bring(language)
      if (language === otherLanguage()) suggestedLanguage.set(offer)
    })
    return {
      suggestedLanguage: () => suggestedLanguage.get(),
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

export const LoginLayout = template('loginLayout', {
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
