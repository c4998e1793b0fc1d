import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'

/** The loading indicator: three dots. */
export const Loading = template('loading', {
  view: (_, data: { class?: string }) => (
    <div class={`loading-animation ${data.class ?? ''}`} role="status" aria-label={t('Loading...')}>
      <div class="bounce bounce1" />
      <div class="bounce bounce2" />
      <div class="bounce bounce3" />
    </div>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    loading: typeof Loading
  }
}
