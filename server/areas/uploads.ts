import { fileReply, mediaType } from '../core/replies'
import type { Server } from '../core/server'
import { publicSettings } from '../core/settings'
import cleaningPlan from '../sample/cleaning-plan.svg?raw'
import releaseNotes from '../sample/release-notes.txt?raw'

export const settings = [
  publicSettings('FileUpload', {
    FileUpload_Enabled: true,
    FileUpload_MaxFileSize: { value: 104857600, enabledBy: 'FileUpload_Enabled' },
    FileUpload_MediaTypeWhiteList: { value: '', enabledBy: 'FileUpload_Enabled' },
  }),
  publicSettings('Message > Recording', {
    Message_AudioRecorderEnabled: true,
    Message_Audio_bitRate: 32,
    Message_VideoRecorderEnabled: true,
  }),
]

export const register = (server: Server) => {
  server.route('GET', '/file-upload/*name', (request) => {
    const file = server.files.get(request.path)
    return file && fileReply(file, request)
  })
}

export const sample = ({ files }: Server) => {
  for (const [name, text] of Object.entries({ 'cleaning-plan.svg': cleaningPlan, 'release-notes.txt': releaseNotes })) {
    files.set(`/file-upload/${name}`, { name, type: mediaType(name), bytes: Buffer.from(text) })
  }
}
