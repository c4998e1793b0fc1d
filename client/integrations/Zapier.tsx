import { onCleanup, Show } from 'solid-js'
import { ReactiveVar } from '../platform/reactivity'
import { template } from '../platform/templates'
import { Page } from '../shell/pages/Page'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { BackToIntegrations } from './parts'

const widget = `<!doctype html>
<base target="_blank">
<div id="zapier-goes-here"></div>
<script src="https://zapier.com/apps/embed/widget.js?services=parlonet&amp;html_id=zapier-goes-here"
  onerror="parent.postMessage('failed', '*')"></script>`

const Frame = (props: { onFailure: () => void }) => {
  let frame!: HTMLIFrameElement
  const hear = ({ source, data }: MessageEvent) =>
    source === frame.contentWindow && data === 'failed' && props.onFailure()
  window.addEventListener('message', hear)
  onCleanup(() => window.removeEventListener('message', hear))
  // Without "allow-same-origin", the outside script reaches neither this page nor the stored login.
  return (
    <iframe
      ref={frame}
      class="integrations-zapier"
      title="Zapier"
      sandbox="allow-scripts allow-forms allow-popups allow-popups-to-escape-sandbox"
      referrerpolicy="no-referrer"
      srcdoc={widget}
    />
  )
}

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
