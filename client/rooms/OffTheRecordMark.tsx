/*
 * Shows a labelled key icon beside a room while isOffTheRecord holds for its id, and renders
 * nothing otherwise.
 */
import { Show } from 'solid-js'
import { t } from '../foundation/language/texts'
import { Icon } from '../shell/look/Icon'
import { isOffTheRecord } from './confidential'

export const OffTheRecordMark = (props: { rid: string }) => (
  <Show when={isOffTheRecord(props.rid)}>
    <span class="otr-icon icon-key" role="img" aria-label={t('Off_the_record_conversation')}>
      <Icon name="key" />
    </span>
  </Show>
)
