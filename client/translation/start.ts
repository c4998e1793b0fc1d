/*
 * Connects `AutoTranslate` with the drawing of messages, the marks on them, the stream of new ones
 * and the message menu. It runs once, and each connection asks `isOn` or the user's wishes again,
 * so switching the feature off needs no undoing.
 */
import { callbacks } from '../foundation/hooks'
import { MessageAction } from '../messages/actions/MessageAction'
import { translationState } from '../messages/Marks'
import { fillPlace } from '../messages/text/renderChain'
import { accounts } from '../platform/accounts'
import { autorun, computed } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { latest } from '../platform/requests'
import { AutoTranslate } from './AutoTranslate'

/** Makes messages show their translations for as long as `isAllowed` holds. */
export const startTranslation = (isAllowed: () => boolean) => {
  const isOn = computed(isAllowed)
  const { supportedLanguages, stateOf } = AutoTranslate

  // The language of the names doesn't matter here, as `getLanguage` compares only codes. After a
  // failure the list is empty, and "pt-BR" is then asked for as "pt".
  const languages = latest(() => realtime.call('autoTranslate.getSupportedLanguages', 'en').catch(() => []))
  autorun(() => {
    if (isOn()) languages.run().then((list) => supportedLanguages.set(list ?? []))
  })

  fillPlace('autotranslate', () => isOn() && AutoTranslate.render)
  translationState.set((message) => (isOn() ? stateOf(message) : undefined))
  callbacks.add('streamNewMessage', AutoTranslate.expect, callbacks.priority.HIGH - 3, 'autotranslate-stream')
  accounts.onLogout(() => AutoTranslate.forget())

  const common = { icon: 'language' as const, context: ['message', 'message-mobile', 'threads'], order: 90 }
  MessageAction.addButton({
    ...common,
    id: 'translate',
    label: 'Translate',
    // The two buttons exclude each other: once a translation is shown or awaited, `stateOf` has a
    // value and only the way back is offered.
    condition: ({ msg }) => isOn() && AutoTranslate.isTranslatable(msg) && !stateOf(msg),
    action() {
      AutoTranslate.translate(this.msg)
    },
  })
  MessageAction.addButton({
    ...common,
    id: 'view-original',
    label: 'View_original',
    condition: ({ msg }) => isOn() && stateOf(msg),
    action() {
      AutoTranslate.showOriginal(this.msg)
    },
  })
}
