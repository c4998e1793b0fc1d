/*
 * Shows the script that a site owner pastes into their pages to load the livechat widget, with a
 * button to copy it. The script is built from the Site_Url setting each time the value is read,
 * and nothing is stored or sent from here.
 */
import { t } from '../../../foundation/language/texts'
import { withoutEndSlash } from '../../../foundation/network/addresses'
import { settings } from '../../../foundation/settings'
import { Markup } from '../../../platform/markup'
import { template } from '../../../platform/templates'
import { TextArea } from '../../../shell/forms/TextArea'
import { Icon } from '../../../shell/look/Icon'
import { Page, PageContent } from '../../../shell/pages/Page'
import type { Screen } from '../screen'
import './widget.css'

/**
 * The pasted code first defines a function that queues calls, so a page may use it before the
 * widget's script has arrived. That script loads asynchronously and goes in before the page's
 * first script element. The site must come without an end slash, since "/livechat" is appended to
 * it.
 */
const snippet = (site: string) => `<!-- Start of Parlonet Livechat Script -->
<script type="text/javascript">
(function(w, d, s, u) {
\tw.Parlonet = function(c) { w.Parlonet._.push(c) }; w.Parlonet._ = []; w.Parlonet.url = u;
\tvar h = d.getElementsByTagName(s)[0], j = d.createElement(s);
\tj.async = true; j.src = '${site}/livechat/parlonet-livechat.min.js?_=201903270000';
\th.parentNode.insertBefore(j, h);
})(window, document, 'script', '${site}/livechat');
</script>
<!-- End of Parlonet Livechat Script -->`

/**
 * Used by both the text area and the button, so either one copies the same text. It depends on the
 * class of the column around them.
 */
const target = '.livechat-code textarea'

export const Installation = template('livechatInstallation', {
  view: (_, data: Screen) => (
    <Page title={data.title}>
      <PageContent>
        <div class="pn-column livechat-code">
          <Markup
            html={t(
              'To_install_Parlonet_Livechat_in_your_website_copy_paste_this_code_above_the_last_body_tag_on_your_site',
            )}
          />
          <TextArea
            class="clipboard"
            data-clipboard-target={target}
            aria-label={data.title}
            dir="ltr"
            rows={13}
            spellcheck={false}
            value={snippet(withoutEndSlash(settings.get('Site_Url')))}
          />
          <button type="button" class="pn-button pn-button--primary clipboard" data-clipboard-target={target}>
            <Icon name="copy" />
            {t('Copy_to_clipboard')}
          </button>
        </div>
      </PageContent>
    </Page>
  ),
})
