/*
 * Lets an administrator switch the Facebook integration on or off and choose which pages are
 * subscribed. State and server calls live in `createFacebookState`; the view reads its getters and
 * calls its actions. The upper part offers either enabling, which needs a token, or reloading and
 * disabling. Below it stands the list of pages or a notice that tells why there is none.
 */
import { Key } from '@solid-primitives/keyed'
import { Match, Show, Switch } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { template } from '../../../platform/templates'
import { SwitchField } from '../../../shell/forms/SwitchField'
import { confirmAction } from '../../../shell/overlays/confirmAction'
import { Page, PageContent } from '../../../shell/pages/Page'
import { Loading } from '../../../shell/widgets/Loading'
import type { Screen } from '../screen'
import { createFacebookState } from './facebookState'

/**
 * `disable` is handed over uncalled, so that `confirmAction` decides when it runs. If its server
 * call throws, the state is untouched and the page still shows the integration as enabled.
 */
const confirmDisabling = (disable: () => Promise<void>) =>
  confirmAction({
    question: {
      title: t('Disable_Facebook_integration'),
      text: t('Are_you_sure_you_want_to_disable_Facebook_integration'),
    },
    run: disable,
    success: { title: t('Disabled'), text: t('Integration_disabled') },
  })

export const Facebook = template('livechatIntegrationFacebook', {
  setup: (_: Screen) => createFacebookState(),
  // The order of the matches counts, as the first true one wins: an empty list means "no pages
  // yet" only once loading is over. With a token but the integration off, none applies and just
  // the enable button shows. Pages are keyed by id because a subscription replaces the page's
  // object, and its switch should survive that.
  view: (facebook, data) => (
    <Page title={data.title}>
      <PageContent>
        <div class="pn-column">
          <Show
            when={facebook.enabled()}
            fallback={
              <button
                type="button"
                class="pn-button pn-button--primary"
                disabled={!facebook.hasToken()}
                onClick={facebook.enable}
              >
                {t('Enable')}
              </button>
            }
          >
            <div class="console-row">
              <button type="button" class="pn-button" onClick={facebook.reload}>
                {t('Reload_Pages')}
              </button>
              <button
                type="button"
                class="pn-button pn-button--danger"
                onClick={() => confirmDisabling(facebook.disable)}
              >
                {t('Disable')}
              </button>
            </div>
          </Show>
          <Switch>
            <Match when={facebook.loading()}>
              <Loading />
            </Match>
            <Match when={facebook.pages().length > 0}>
              <Key each={facebook.pages()} by="id">
                {(page) => (
                  <SwitchField
                    name="subscribe"
                    label={page().name}
                    value={page().subscribed}
                    onChange={(on) => facebook.subscribe(page().id, on)}
                  />
                )}
              </Key>
            </Match>
            <Match when={facebook.enabled()}>
              <p>{t('No_pages_yet_Try_hitting_Reload_Pages_button')}</p>
            </Match>
            <Match when={!facebook.hasToken()}>
              <p>{t('You_have_to_set_an_API_token_first_in_order_to_use_the_integration')}</p>
              <p>{t('Please_go_to_the_Administration_page_then_Livechat_Facebook')}</p>
            </Match>
          </Switch>
        </div>
      </PageContent>
    </Page>
  ),
})
