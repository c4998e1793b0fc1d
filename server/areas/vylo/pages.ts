/**
 * Holds the platform's HTML pages and the pictures of its organisations, all built as strings.
 * Each page passes its body through this frame, which brings the shared styles. The widget page
 * puts the client in an iframe and talks to it by messages: it accepts unread counts from that
 * iframe only, and its button posts to location.origin, so the client must be served from the same
 * origin as the page. A picture takes its hue from the first letter alone, so AA and AB share hue
 * 175.
 */
const page = (body: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Corvanta Pro (stand-in)</title>
<style>
  * { box-sizing: border-box; margin: 0 }
  body { display: grid; place-content: center; gap: 16px; min-height: 100dvh; font: 14px/20px Inter, system-ui, sans-serif; color: #2f343d; background: #eef3f1 }
  form { display: grid; gap: 16px; width: min(400px, 100vw - 32px); padding: 32px; border-radius: 4px; background: #fff; box-shadow: 0 2px 12px rgb(47 52 61 / 0.06) }
  h1 { font-size: 22px; line-height: 32px; font-weight: 600; color: #0b7f59 }
  label { display: grid; gap: 4px; font-weight: 500 }
  input, button { min-height: 40px; padding: 0 12px; border: 1px solid #9ea2a8; border-radius: 2px; font: inherit }
  input { font-size: 16px; font-weight: 400 }
  button { border: 0; font-weight: 500; color: #fff; background: #0b7f59; cursor: pointer }
  :focus-visible { outline: 2px solid #0b7f59; outline-offset: 1px }
  iframe { width: min(390px, 100vw); height: 75vh; border: 1px solid #cbced1 }
  [role=alert] { color: #c8213a }
</style>
${body}`

/**
 * The form has no action, so it posts to the address it was opened at and a goto in the query
 * survives a refused attempt. The POST route in platform.ts reads the fields by the names user and
 * password.
 */
export const signInPage = (refused = false) =>
  page(`<form method="post">
  <h1>Corvanta Pro</h1>
  <p>This plays the business platform whose users meet in the chat. Try <b>ann</b>, with the password that <code>npm&nbsp;start</code> has printed.</p>
  ${refused ? '<p role="alert">Unknown user or wrong password.</p>' : ''}
  <label>Email or username <input name="user" autofocus required autocapitalize="none"></label>
  <label>Password <input name="password" type="password" required></label>
  <button>Sign in</button>
</form>`)

/**
 * Only the body is made here; the route adds status 404.
 */
export const noInstallersPage = () =>
  page(`<h1>Corvanta Pro</h1>
<p>The stand-in has no installers.</p>`)

/** A page of the platform with the client in a frame. */
export const widgetPage = (clientUrl: string) =>
  page(`<h1>Corvanta Pro</h1>
<p>Unread: <output>0</output> <button>Open the help channel</button></p>
<iframe title="Chat" src="${clientUrl}/?isVyloWidget=1"></iframe>
<script>
  const chat = document.querySelector('iframe').contentWindow
  addEventListener('message', ({ source, data }) => {
    if (source === chat && data.eventName === 'vylo:unread-change') document.querySelector('output').value = data.unread
  })
  document.querySelector('button').onclick = () =>
    chat.postMessage({ eventName: 'vylo:open-url', url: '${clientUrl}/channel/help' }, location.origin)
</script>`)

/** An organisation's picture, made of two capital letters. */
export const picture = (letters: string) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64">
<rect width="64" height="64" fill="hsl(${(letters.charCodeAt(0) * 47) % 360} 55% 36%)"/>
<text x="32" y="41" text-anchor="middle" font-family="sans-serif" font-size="26" font-weight="600" fill="#fff">${letters}</text>
</svg>`
