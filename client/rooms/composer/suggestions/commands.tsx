/*
 * Looks up slash commands for the box, both to suggest their names and to tell whether typed text
 * calls for previews. Both ways leave out commands that the user may not run in the room.
 */
import { slashCommands } from '../../../foundation/chat/slashCommands'
import { t } from '../../../foundation/language/texts'
import { template } from '../../../platform/templates'
import { isConfidential } from '../../confidential'
import { mayRun } from '../slashCommand'
import type { Suggestion, SuggestionList } from './suggestions'

const maxSuggestions = 11

/** Suggests slash commands. */
export const commands = (rid: string): SuggestionList => ({
  title: 'Commands',
  trigger: '/',
  onlyFirst: true,
  template: 'messagePopupSlashCommand',
  // The word may stand anywhere in the name, so "archive" also finds "unarchive". Sorting comes
  // before the cut, which therefore keeps the first names of the alphabet.
  find: (word) =>
    slashCommands
      .all()
      .filter((entry) => entry.command.includes(word) && mayRun(entry, rid))
      .sort((a, b) => (a.command < b.command ? -1 : 1))
      .slice(0, maxSuggestions)
      .map(({ command, params, description }) => ({ text: `/${command}`, params, description })),
})

/** Returns the command and arguments in a text, if the server offers this user previews for it. */
export const previewedCommand = (text: string, rid: string) => {
  // The space is required, so a name still being typed gives nothing. For "/gif cat" the start is
  // "/gif " with 5 characters, which leaves "cat" as params.
  const [start, name = ''] = /^\/(\S+) /.exec(text) ?? []
  const cmd = name.toLowerCase()
  const command = slashCommands.commands[cmd]
  // Previews are fetched by sending the params to the server, so a confidential room gets none.
  if (!start || !command?.providesPreview || !mayRun(command, rid) || isConfidential(rid)) return undefined
  return { cmd, params: text.slice(start.length) }
}

const CommandSuggestion = template('messagePopupSlashCommand', {
  view: (_, { item }: { item: Suggestion }) => (
    <div class="message-popup__command">
      <b dir="auto">{item.text}</b> <bdi>{item.params && t(item.params)}</bdi>
      <div class="message-popup__note">{item.description && t(item.description)}</div>
    </div>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    messagePopupSlashCommand: typeof CommandSuggestion
  }
}
