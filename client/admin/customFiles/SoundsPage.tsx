/*
 * Describes custom sounds to the shared page of custom files and adds the buttons that play, pause
 * and rewind one in its row. Playing goes through `CustomSounds`, while the other two act on the
 * audio element that has the sound's id. As with emoji, saving stores the details first and
 * returns the function that uploads the file.
 */
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { realtime } from '../../platform/realtime'
import { call } from '../../shell/call'
import { Icon } from '../../shell/look/Icon'
import { CustomSounds } from '../../shell/sounds'
import { ToolButton } from '../../shell/widgets/ToolButton'
import { AddCustomFile } from './CustomFileForm'
import { CustomFileInfo } from './CustomFileInfo'
import { CustomFilesPage } from './CustomFilesPage'
import type { CustomFile, Kind } from './kind'

const Controls = (sound: CustomFile) => {
  // Looked up at each click, since the element may be missing or replaced. The id is escaped
  // because a selector such as `#7abc`, with a digit in front, is invalid and would throw.
  const player = () => document.querySelector<HTMLAudioElement>(`audio#${CSS.escape(sound._id)}`)
  const rewind = () => {
    const audio = player()
    if (audio) audio.currentTime = 0
  }
  return (
    <div class="sound-controls">
      <ToolButton class="pn-tool--small" icon="play" label={t('Play')} onClick={() => CustomSounds.play(sound._id)} />
      <ToolButton class="pn-tool--small" icon="pause" label={t('Pause')} onClick={() => player()?.pause()} />
      <ToolButton class="pn-tool--small" icon="ban" label={t('Rewind')} onClick={rewind} />
    </div>
  )
}

/**
 * The info button belongs only to the group used while a sound is chosen, but the one for adding
 * belongs to both.
 */
const sounds: Kind = {
  texts: {
    title: 'Custom_Sounds',
    file: 'Sound_File_mp3',
    added: 'Custom_Sound_Saved_Successfully',
    updated: 'Custom_Sound_Saved_Successfully',
    deleteWarning: 'Custom_Sound_Delete_Warning',
    deleted: 'Custom_Sound_Has_Been_Deleted',
  },
  searchId: 'sound-filter',
  group: 'custom-sounds',
  chosenGroup: 'custom-sounds-selected',
  addButton: {
    id: 'add-sound',
    groups: ['custom-sounds', 'custom-sounds-selected'],
    i18nTitle: 'Custom_Sound_Add',
    icon: 'plus',
    template: AddCustomFile.templateName,
    order: 1,
  },
  infoButton: {
    id: 'admin-sound-info',
    groups: ['custom-sounds-selected'],
    i18nTitle: 'Custom_Sound_Info',
    icon: 'customize',
    template: CustomFileInfo.templateName,
    order: 2,
  },
  secondColumn: () => ({ label: t('Action'), width: '128px', cell: (sound) => <Controls {...sound} /> }),
  Preview: () => <Icon name="volume" class="custom-file__icon" />,
  accept: 'audio/mp3,audio/mpeg,audio/x-mpeg,audio/mpeg3,audio/x-mpeg-3,.mp3',
  fileType: /audio\/(mp3|mpeg|x-mpeg)/,
  selector: (pattern) => ({ name: pattern }),
  async list(params) {
    const { sounds: rows, total } = await APIClient.v1.get('custom-sounds.list', params)
    return { rows, total }
  },
  async save(data, { file }) {
    // The type is sent only with a new file; a mere renaming leaves it out.
    const sound = { ...data, ...(file && { type: file.type }) }
    // The id has to come from the server's answer, because a new sound has none yet and the upload
    // must name the sound it belongs to.
    const _id = await call('insertOrUpdateSound', sound)
    if (!_id) return
    // A whole number from 0 to 1000, stored with the sound by the upload. It is drawn outside the
    // returned function, so an upload that is sent again carries the same number.
    const random = Math.round(Math.random() * 1000)
    return (content, type) =>
      realtime.apply('uploadCustomSound', [content, type, { ...sound, _id, random }], { repeatable: true })
  },
  remove: (id) => call('deleteCustomSound', id),
}

export const SoundsPage = () => <CustomFilesPage kind={sounds} />
