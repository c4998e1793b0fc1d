const decode = (text = '') => {
  try {
    return decodeURIComponent(text)
  } catch {
    // A percent sign that was not escaped.
    return text
  }
}

/** Because of one server that it can't use, the browser would refuse every connection. */
const isUsable = (server: RTCIceServer) => {
  try {
    new RTCPeerConnection({ iceServers: [server] }).close()
    return true
  } catch (error) {
    console.warn('WebRTC_Servers: left out', server.urls, error)
    return false
  }
}

/** Reads a list such as "stun:one.example, user:password@turn:two.example". */
export const parseIceServers = (list = ''): RTCIceServer[] =>
  list
    .replace(/\s/g, '')
    .split(',')
    .filter(Boolean)
    .map((entry) => {
      const pieces = entry.split('@')
      const urls = pieces.pop()!
      if (pieces.length !== 1) return { urls }
      const [username, credential] = pieces[0]!.split(':')
      return { urls, username: decode(username), credential: decode(credential) }
    })
    .filter(isUsable)
