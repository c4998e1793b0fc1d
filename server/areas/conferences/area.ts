/*
 * Gathers the video features into one area: their settings, the permission to manage calls, and
 * the registration of conferences, meetings, broadcasts and the doubles of outside services. The
 * sample data points the clients at those doubles on this same server, though the features
 * themselves start switched off.
 */
import type { Server } from '../../core/server'
import { publicSettings } from '../../core/settings'
import { registerBroadcasts } from './broadcasts'
import { registerConferences } from './conferences'
import { registerDoubles } from './doubles'
import { registerMeetings } from './meetings'

export const settings = [
  publicSettings('Video Conference > Jitsi', {
    Jitsi_Enabled: false,
    Jitsi_Domain: '',
    Jitsi_URL_Room_Prefix: 'Parlonet',
    Jitsi_SSL: false,
    Jitsi_Open_New_Window: false,
    Jitsi_Enable_Channels: false,
    Jitsi_Chrome_Extension: '',
    Jitsi_Enabled_TokenAuth: false,
  }),
  publicSettings('Video Conference > BigBlueButton', {
    bigbluebutton_Enabled: false,
    bigbluebutton_enable_d: true,
    bigbluebutton_enable_p: true,
    bigbluebutton_enable_c: true,
  }),
  publicSettings('LiveStream & Broadcasting', {
    Livestream_enabled: false,
    Broadcasting_enabled: false,
    Broadcasting_media_server_url: '',
  }),
]

export const permissions = {
  'call-management': ['admin', 'user'],
}

export const register = (server: Server) => {
  registerConferences(server)
  registerMeetings(server)
  registerBroadcasts(server)
  registerDoubles(server)
}

export const sample = ({ data, url }: Server) => {
  data.setSetting('Jitsi_Domain', `${url.replace('http://', '')}/stand-in/conference`)
  data.setSetting('Broadcasting_media_server_url', `${url.replace('http', 'ws')}/stand-in/media`)
}
