/*
 * Adds translations to messages for members who have turned them on in their subscription. A new
 * or edited text reaches translateSoon through the change handler, and a single message through
 * translateMessage. The translations are written back to the message a moment later. That write
 * changes the record again but leaves msg as it was, which is how the handler knows to stop.
 */
import type { MessageRecord } from '../../client/foundation/data/records'
import type { Caller } from '../core/caller'
import { check } from '../core/check'
import { actionNotAllowed, ServerError } from '../core/errors'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'

export const settings = [
  publicSettings('Message > AutoTranslate', {
    AutoTranslate_Enabled: false,
  }),
]

export const permissions = {
  'auto-translate': ['admin', 'user'],
}

const languages = ['ar', 'de', 'en', 'es', 'fil', 'fr', 'nl', 'pt', 'zh-TW']

/** Adds "translations" that only put the language before the text: "Hello" in German is "(de) Hello". */
const translationsOf = (text: unknown, known: unknown, wanted: string[]) =>
  Object.fromEntries([...Object.keys(known ?? {}), ...wanted].map((language) => [language, `(${language}) ${text}`]))

export const register = (server: Server) => {
  const { data } = server

  const requireAllowed = (caller: Caller) => {
    caller.requirePermission('auto-translate')
    if (!data.setting('AutoTranslate_Enabled')) throw actionNotAllowed()
  }

  /** A translation follows its message, as it does when a provider is asked. */
  const translateSoon = (id: string, wanted: string[]) => {
    // Languages already present are redone along with the wanted ones, as their text may be out of
    // date: with "de" known and "fr" wanted, "Hi" gives "(de) Hi" and "(fr) Hi". Parts that the
    // message lacks are not written.
    const translate = ({ msg, translations, attachments }: MessageRecord) => ({
      ...(msg && { translations: translationsOf(msg, translations, wanted) }),
      ...(attachments && {
        attachments: attachments.map((attachment) => {
          // The description goes before the text. An attachment with neither is passed on
          // unchanged, because the whole list is replaced.
          const text = attachment.description || attachment.text
          return text
            ? { ...attachment, translations: translationsOf(text, attachment.translations, wanted) }
            : attachment
        }),
      }),
    })
    // The message is read again when the timer fires, so an edit made meanwhile is used and a
    // removed message is skipped. The timer does not keep the process alive.
    setTimeout(() => {
      const message = data.messages.findOne(id)
      if (message && !message.t) data.messages.update(id, { $set: translate(message) })
    }, 200).unref()
  }

  data.messages.onChange((action, { _id, rid, msg, u, translations }, before) => {
    // For a new message there is no earlier text, so its msg counts as changed.
    if (action === 'removed' || msg === before?.msg || !data.setting('AutoTranslate_Enabled')) return
    const readers = data.subscriptions.find({ rid, autoTranslate: true, 'u._id': { $ne: u._id } })
    // Members who have chosen no language add nothing to the list.
    const wanted = readers.flatMap(({ autoTranslateLanguage }) => autoTranslateLanguage ?? [])
    // Even with no readers, an edited message that has translations needs them redone.
    if (wanted.length > 0 || translations) translateSoon(_id, wanted)
  })

  server.method('autoTranslate.getSupportedLanguages', function (target) {
    requireAllowed(this)
    check(target, 'string')
    // Names are given in the target language: for "de", "en" is called "Englisch". A malformed tag
    // makes the constructor throw.
    const names = new Intl.DisplayNames(target, { type: 'language' })
    return languages.map((language) => ({ language, name: names.of(language) }))
  })

  server.method('autoTranslate.saveSettings', function (rid, field, value, options) {
    requireAllowed(this)
    const { _id, autoTranslateLanguage } = this.requireMember(rid)
    check(value, 'string')
    check(options, 'object')
    check(options.defaultLanguage, 'string')
    // The field name is compared before it is used as a key, so no other field can be set this
    // way.
    if (field === 'autoTranslateLanguage') return data.subscriptions.update(_id, { $set: { [field]: value } })
    if (field !== 'autoTranslate') throw new ServerError('error-invalid-settings', 'Invalid settings field')
    // A language chosen earlier is kept when translation is switched on or off. The default serves
    // the first time. The value "1" means on and any other string means off.
    const language = autoTranslateLanguage ?? options.defaultLanguage
    data.subscriptions.update(_id, { $set: { autoTranslate: value === '1', autoTranslateLanguage: language } })
  })

  server.method('autoTranslate.translateMessage', function (sent, language) {
    requireAllowed(this)
    check(sent, 'object')
    check(sent._id, 'string')
    check(language, 'string')
    // The room is taken from the stored message, not from what the client sent, so access is
    // checked against the real one.
    this.requireRoom(data.messages.findOne(sent._id)?.rid)
    translateSoon(sent._id, [language])
  })
}
