/*
 * Decides what fills the window. `Main` reads the state from `gate` and draws the matching screen:
 * a loading sign, a form that the user must complete first, or the open application with its
 * sidebar and main area. `LogoLayout` is a plain wrapper for pages outside that frame. Other
 * templates are included by name, so their modules need not be imported here.
 */
import { Match, Show, Switch } from 'solid-js'
import { t } from '../foundation/language/texts'
import { safeAddress } from '../platform/markup'
import { mediaQuery } from '../platform/mediaQuery'
import { autorun, computed } from '../platform/reactivity'
import { router } from '../platform/router'
import { Include, type TemplateName, template } from '../platform/templates'
import { menu } from './drawer/menu'
import { iframeLogin } from './embedding/embedding'
import { gate } from './gate'
import { Layout } from './layoutSwitch'
import { Loading } from './widgets/Loading'

/** A page without the frame, for visitors who follow a link from outside. */
const LogoLayout = template('logoLayout', {
  // The page to draw is given as a template name in `render`, and the logo above it leads to the
  // start page.
  view: (_, data: { render: TemplateName }) => (
    <main class="pn-old full-page color-tertiary-font-color">
      <div class="wrapper">
        <header>
          <a class="logo" href="./">
            <img src="images/logo/logo.svg?v=3" alt={t('Home')} />
          </a>
        </header>
        <Include name={data.render} />
      </div>
    </main>
  ),
})

/** Whether the sidebar leaves a page at most 780px. */
const isNarrowBesideMenu = mediaQuery('(width <= 1060px)')

interface Regions {
  /** The template for the main area, which gets all of this data. Without one, the open room is shown. */
  center?: TemplateName
}

const Main = template('main', {
  setup: () => {
    const shown = computed(gate)
    // The state "setup" has no screen below, so nothing is drawn while the router moves to the
    // wizard.
    autorun(() => {
      if (shown() === 'setup') router.go('setup-wizard')
    })
    return {
      gate: shown,
      // An embedded window loses its sidebar except on administration pages. Before a route is
      // known the pattern is undefined, which counts as not being one of them.
      removeSidenav: () => Layout.isEmbedded() && !router.pattern()?.startsWith('/admin'),
    }
  },
  // At most one branch is drawn, and a state without a branch leaves the window empty. In the open
  // application, the main area is inert while the menu lies over it, so that focus cannot go
  // behind the menu; without a sidebar this does not apply. "PageNotFound" stands in only where a
  // `center` was named, since without one the open room is what shows.
  view: (main, data: Regions) => (
    <Switch>
      <Match when={main.gate() === 'loading'}>
        <Loading class="loading-animation--page" />
      </Match>
      <Match when={main.gate() === 'login'}>
        <Show
          when={iframeLogin.reactiveEnabled.get()}
          fallback={<Include name="loginLayout" data={{ center: 'loginForm' }} />}
        >
          <OuterLogin />
        </Show>
      </Match>
      <Match when={main.gate() === 'username'}>
        <Include name="username" />
      </Match>
      <Match when={main.gate() === 'password'}>
        <Include name="loginLayout" data={{ center: 'resetPassword' }} />
      </Match>
      <Match when={main.gate() === 'twoFactor'}>
        <div id="parlonet" classList={{ 'embedded-view': Layout.isEmbedded() }}>
          <main class="pn-old main-content content-background-color">
            <Include name="accountSecurity" />
          </main>
        </div>
      </Match>
      <Match when={main.gate() === 'open'}>
        <Include name="videoCall" data={{ overlay: true }} />
        <div id="parlonet" class="menu-nav" classList={{ 'embedded-view': Layout.isEmbedded() }}>
          <Show when={!main.removeSidenav()}>
            <Include name="sideNav" />
          </Show>
          <main
            class="pn-old main-content content-background-color"
            classList={{ 'main-content--narrow': main.removeSidenav() ? menu.isDrawer() : isNarrowBesideMenu() }}
            inert={!main.removeSidenav() && menu.isOver()}
          >
            <Include name="openRooms" />
            <Include name={data.center} data={data} otherwise={data.center && <Include name="PageNotFound" />} />
          </main>
        </div>
      </Match>
    </Switch>
  ),
})

/** Another site's sign-in page in place of ours. */
const OuterLogin = () => (
  <Show when={safeAddress(iframeLogin.reactiveIframeUrl.get())}>
    {(address) => <iframe class="outer-login" title={t('Login')} src={address()} />}
  </Show>
)

/**
 * Adds these names to the shared list of templates, which lets the compiler check the data given
 * to each.
 */
declare module '../platform/templates' {
  interface Templates {
    logoLayout: typeof LogoLayout
    main: typeof Main
    /**
     * `Template` needs no import here, because the block sees the types of the module that it
     * extends.
     */
    videoCall: Template<{ overlay?: boolean }, { usernameByUserId(id: string): string | undefined }>
  }
}
