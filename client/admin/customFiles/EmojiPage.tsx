/*
 * Describes custom emoji to the shared page of custom files: how they are listed, searched,
 * previewed, saved and removed. Saving stores name and aliases first and leaves the picture to the
 * function it returns.
 */
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { getEmojiUrlFromName } from '../../messages/emoji/customEmoji'
import { realtime } from '../../platform/realtime'
import { call } from '../../shell/call'
import { Enlargeable } from '../lists/Enlargeable'
import { AddCustomFile } from './CustomFileForm'
import { CustomFileInfo } from './CustomFileInfo'
import { CustomFilesPage } from './CustomFilesPage'
import type { CustomFile, Kind } from './kind'

/**
 * The address of the picture is built from name and extension, so it changes when the emoji is
 * renamed.
 */
const EmojiPreview = (emoji: CustomFile) => (
  <Enlargeable class="emojiAdminPreview">
    <span
      class="emojiAdminPreview-image"
      data-emoji={emoji.name}
      style={{ 'background-image': `url('${getEmojiUrlFromName(emoji.name, emoji.extension)}')` }}
    />
  </Enlargeable>
)

const emojis: Kind = {
  texts: {
    title: 'Custom_emoji',
    file: 'Image',
    added: 'Custom_Emoji_Added_Successfully',
    updated: 'Custom_Emoji_Updated_Successfully',
    deleteWarning: 'Custom_Emoji_Delete_Warning',
    deleted: 'Custom_Emoji_Has_Been_Deleted',
  },
  searchId: 'emoji-filter',
  group: 'emoji-custom',
  addButton: {
    id: 'add-emoji',
    i18nTitle: 'Custom_Emoji_Add',
    icon: 'plus',
    template: AddCustomFile.templateName,
    order: 1,
  },
  infoButton: {
    id: 'admin-emoji-info',
    i18nTitle: 'Custom_Emoji_Info',
    icon: 'customize',
    template: CustomFileInfo.templateName,
    order: 2,
  },
  // Both this column and the search take in the aliases, so `HOORAY` finds an emoji whose alias is
  // `hooray`.
  secondColumn: () => ({ label: t('Aliases'), cell: ({ aliases }) => <bdi>{aliases?.join(',')}</bdi> }),
  Preview: EmojiPreview,
  hasAliases: true,
  fileType: /image\/./,
  selector: (pattern) => ({ $or: [{ name: pattern }, { aliases: pattern }] }),
  async list(params) {
    const { emojis: rows, total } = await APIClient.v1.get('emoji-custom.all', params)
    return { rows, total }
  },
  // Aliases travel as the one string that was typed. Returning nothing tells the form that the
  // details were not stored, and no picture is sent.
  async save(data, { aliases }) {
    const emoji = { ...data, aliases }
    if (!(await call('insertOrUpdateEmoji', emoji))) return
    // The upload carries the same details as the first call, the previous name included. Being
    // repeatable, it may be sent again after a lost connection, when the form is already closed.
    return (content, type) => realtime.apply('uploadEmojiCustom', [content, type, emoji], { repeatable: true })
  },
  remove: (id) => call('deleteEmojiCustom', id),
}

export const EmojiPage = () => <CustomFilesPage kind={emojis} />
