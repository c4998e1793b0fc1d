import { Show } from 'solid-js'
import { escapeHTML } from '../platform/markup'
import { ReactiveVar } from '../platform/reactivity'
import { template } from '../platform/templates'
import { Page } from '../shell/pages/Page'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { BackToIntegrations } from './parts'

const script = 'https://zapier.com/apps/embed/widget.js?services=parlonet&html_id=zapier-goes-here'

const widget = `<!doctype html>
<base target="_blank">
<div id="zapier-goes-here"></div>
<script src="${escapeHTML(script)}"></script>`

const Frame = (props: { onFailure: () => void }) => (
  <>
    {/* A policy that blocks the frame's script also blocks what would tell of it. A failure is kept by address. */}
    <link
      rel="preload"
      as="script"
      href={`${script}&try=${Date.now()}`}
      referrerpolicy="no-referrer"
      onError={() => props.onFailure()}
    />
    {/* Without "allow-same-origin", the outside script reaches neither this page nor the stored login. */}
    <iframe
      class="integrations-zapier"
      title="Zapier"
      sandbox="allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox"
      referrerpolicy="no-referrer"
      srcdoc={widget}
    />
  </>
)

export const Zapier = template('integrationsAdditionalZapier', {
  setup: () => ({ failed: new ReactiveVar(false) }),
  view: ({ failed }) => (
    <Page title="Zapier">
      <BackToIntegrations />
      <Show when={failed.get()} fallback={<Frame onFailure={() => failed.set(true)} />}>
        <LoadFailed error={new Error('Zapier_could_not_be_reached')} onRetry={() => failed.set(false)} />
      </Show>
    </Page>
  ),
})
