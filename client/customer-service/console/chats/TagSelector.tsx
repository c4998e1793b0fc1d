/*
 * Lets a chat's tag be chosen in a filter or typed, depending on whether the server has tags. Both
 * inputs take value and onChange from the same data, so the caller need not know which is shown.
 */
import { Show } from 'solid-js'
import { t } from '../../../foundation/language/texts'
import { loaded } from '../../../platform/loaded'
import { template } from '../../../platform/templates'
import { Select } from '../../../shell/forms/Select'
import { TextField } from '../../../shell/forms/TextField'
import { fetchTags } from '../../definitions'

/** One of the server's tags, or free text where it knows none. An empty value stands for all. */
export const TagSelector = template('livechatRoomTagSelector', {
  setup: (_: { value: string; onChange: (tag: string) => void }) => {
    const tags = loaded(fetchTags)
    // Until the tags arrive the list is empty, so the text field stands there first.
    return { options: () => (tags.value() ?? []).map(({ name }) => ({ value: name, label: name })) }
  },
  view: ({ options }, data) => (
    <Show
      when={options().length > 0}
      fallback={<TextField name="tags" label={t('Tags')} placeholder={t('Tags')} autocomplete="off" {...data} />}
    >
      <Select name="tags" label={t('Tags')} options={[{ value: '', label: t('All') }, ...options()]} {...data} />
    </Show>
  ),
})
