import { emoji } from '../../foundation/chat/emoji'
import { getUserPreference } from '../../foundation/users/preferences'
import { accounts } from '../../platform/accounts'
import { escapeHTML, Markup } from '../../platform/markup'
import { onDemand } from '../../platform/onDemand'
import { template } from '../../platform/templates'
import { admit } from '../text/gate'
import type { Step } from '../text/rendering'

const standard = onDemand(() => import('./standardEmoji'))

/** One emoji by its short name, as reactions, avatars and suggestions show it. */
export const renderEmoji = (code: string) => {
  standard()
  emoji.changed.depend()
  const owner = Object.hasOwn(emoji.list, code) && emoji.packages[emoji.list[code].emojiPackage]
  // The old code of a renamed emoji is no longer listed.
  const html = owner ? owner.render(escapeHTML(code)) : emoji.packages.emojiCustom?.renderPicker(code)
  return html ? admit(html) : undefined
}

export const Emoji = template('renderEmoji', {
  view: (_, data: { emoji: string }) => <Markup as="span" html={renderEmoji(data.emoji)} />,
})

const emojiOrNoText = /<span class="emoji[^>]*>[^<]*<\/span>|<[^>]*>|\s+/g

/** More emoji in one message would be slow to render, so they stay as text. */
const maxEmoji = 300

/** Converts short names, emoticons and Unicode characters to emoji. An emoji-only message shows them large. */
export const emojiStep = (): Step | undefined => {
  const user = accounts.userId()
  // Reactions need the names too, whatever the preference.
  const loaded = standard()
  if (!getUserPreference(user, 'useEmojis')) return undefined
  if (loaded) loaded.emojiStandard.ascii = getUserPreference(user, 'convertAsciiEmoji') ?? true
  emoji.changed.depend()
  const drawings = new Set(Object.values(emoji.packages).map(({ render }) => render))

  return (message) => {
    const drawn = (text: string) => [...drawings].reduce((html, draw) => draw(html, message.ts), text)
    const html = drawn(message.html)
    const count = html.split('<span class="emoji').length - 1
    if (count > maxEmoji) return
    for (const token of message.tokens) if (token.isLabelled) token.text = drawn(token.text)
    const isAlone = count > 0 && html.replace(emojiOrNoText, '') === ''
    message.html = isAlone ? html.replace(/(<span class="emoji(?:-sprite)?)"/g, '$1 big"') : html
  }
}

declare module '../../platform/templates' {
  interface Templates {
    renderEmoji: typeof Emoji
  }
}
