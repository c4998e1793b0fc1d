import { onCleanup } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { areKeysKept, awaitField } from '../overlays/keptKeys'

/** The loading indicator: three dots. */
export const Loading = template('loading', {
  setup: (_: { class?: string }) => {
    // What was asked for may yet bring the field that the user is already typing for.
    if (areKeysKept()) onCleanup(awaitField())
    return {}
  },
  view: (_, data) => (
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
