import { ChatSubscription, Users } from '../foundation/data/collections'
import type { MessageRecord } from '../foundation/data/records'
import type { Rendering } from '../messages/text/rendering'
import { accounts } from '../platform/accounts'
import { escapeHTML } from '../platform/markup'
import { computed, ReactiveDict, ReactiveVar } from '../platform/reactivity'
import { withCipherText } from '../rooms/confidential'
import { call } from '../shell/call'
import type { SupportedLanguage } from './names'

type Message = Partial<MessageRecord>

type Attachment = {
  author_name?: string
  text?: string
  description?: string
  translations?: Record<string, string>
  attachments?: Attachment[]
}

const self = computed(() => Users.findOne(accounts.userId() ?? '', { fields: { username: 1, language: 1 } }))

/** By room id. One query serves all messages that are drawn. */
const subscriptions = computed(() => {
  const translated = { $or: [{ autoTranslate: true }, { autoTranslateLanguage: { $exists: true } }] }
  const found = ChatSubscription.find(translated, { fields: { rid: 1, autoTranslate: 1, autoTranslateLanguage: 1 } })
  return new Map(found.fetch().map((subscription) => [subscription.rid, subscription]))
})

// Both by `keyOf`, and not on the records: the server replaces those, and threads hold copies of their own.
/** Whether the user wants one message translated, whatever holds for its room. */
const wishes = new ReactiveDict<Record<string, boolean>>()
/** The language into which a message is being translated. */
const awaited = new ReactiveDict<Record<string, string>>()

const keyOf = ({ rid, _id }: Message) => `${rid}/${_id}`

const isWanted = (message: Message) =>
  wishes.get(keyOf(message)) ?? Boolean(AutoTranslate.findSubscriptionByRid(message.rid)?.autoTranslate)

const hasTranslation = ({ translations, attachments = [] }: Attachment, language: string): boolean =>
  Boolean(translations?.[language]) || attachments.some((attachment) => hasTranslation(attachment, language))

const translateAttachments = (attachments: Attachment[], language: string): Attachment[] =>
  attachments.map((attachment) => {
    if (attachment.author_name === self()?.username) return attachment
    const { text, description, translations, attachments: nested } = attachment
    const translation = translations?.[language]
    return {
      ...attachment,
      ...(translation && text && { text: translation }),
      ...(translation && description && { description: translation }),
      ...(nested && { attachments: translateAttachments(nested, language) }),
    }
  })

/** "pt" of "pt-BR". */
export const primaryLanguage = (code: string) => code.split('-')[0]

/** Which messages the user reads in which language. All answers are reactive. */
export const AutoTranslate = {
  supportedLanguages: new ReactiveVar<SupportedLanguage[]>([]),

  userLanguage: () => self()?.language,

  /** Finds only subscriptions that say something about translation. */
  findSubscriptionByRid: (rid = '') => subscriptions().get(rid),

  getLanguage(rid?: string) {
    const code = AutoTranslate.findSubscriptionByRid(rid)?.autoTranslateLanguage || self()?.language || 'en'
    const isSupported = AutoTranslate.supportedLanguages.get().some(({ language }) => language === code)
    return isSupported ? code : primaryLanguage(code)
  },

  /** The server translates neither its own notices nor what is encrypted. */
  isTranslatable: ({ u, t }: Message) => u !== undefined && u._id !== accounts.userId() && !t,

  /** Undefined while the message shows its original and no translation is on its way. */
  stateOf(message: Message) {
    if (!AutoTranslate.isTranslatable(message) || !isWanted(message)) return undefined
    const language = AutoTranslate.getLanguage(message.rid)
    if (message.translations?.[language]) return 'shown'
    if (message.msg) return awaited.get(keyOf(message)) === language ? 'awaited' : undefined
    return hasTranslation(message, language) ? 'shown' : undefined
  },

  /** The step of the render chain. Of the user's own messages it translates only what they quote. */
  render(message: Rendering) {
    const isOwn = message.u?._id === accounts.userId()
    if (!isOwn && !(AutoTranslate.isTranslatable(message) && isWanted(message))) return
    const language = AutoTranslate.getLanguage(message.rid)
    const translation = !isOwn && message.translations?.[language]
    if (translation) message.html = escapeHTML(translation)
    message.attachments &&= translateAttachments(message.attachments, language)
  },

  /** Marks a new message that the server is going to translate by itself. */
  expect(message: Message) {
    if (isWanted(message)) awaited.set(keyOf(message), AutoTranslate.getLanguage(message.rid))
  },

  translate(message: MessageRecord) {
    wishes.set(keyOf(message), true)
    if (AutoTranslate.stateOf(message) === 'shown') return
    AutoTranslate.expect(message)
    const asked = call(
      'autoTranslate.translateMessage',
      withCipherText(message),
      AutoTranslate.getLanguage(message.rid),
    )
    asked.catch(() => awaited.delete(keyOf(message)))
  },

  showOriginal: (message: Message) => wishes.set(keyOf(message), false),

  /** Drops what the user has chosen for single messages: in one room, or in all. */
  forget(rid?: string) {
    for (const dict of [wishes, awaited]) {
      for (const key of dict.keys()) if (!rid || key.startsWith(`${rid}/`)) dict.delete(key)
    }
  },
}
