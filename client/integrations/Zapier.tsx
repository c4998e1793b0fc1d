import { template } from '../platform/templates'
import { Page } from '../shell/pages/Page'
import { BackBar } from './parts'

const widget = `<!doctype html>
<base target="_blank">
<div id="zapier-goes-here"></div>
<script src="https://zapier.com/apps/embed/widget.js?services=parlonet&amp;html_id=zapier-goes-here"></script>`

export const Zapier = template('integrationsAdditionalZapier', {
  view: () => (
    <Page title="Zapier">
      <BackBar />
      {/* Without "allow-same-origin", the outside script reaches neither this page nor the stored login. */}
      <iframe
        class="integrations-zapier"
        title="Zapier"
        sandbox="allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox"
        referrerpolicy="no-referrer"
        srcdoc={widget}
      />
    </Page>
  ),
})
