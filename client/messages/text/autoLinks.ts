/*
 * Builds the step that turns bare addresses in a message's html into links. The settings are read
 * once, when the step is built, and choose which forms it looks for. Each form then goes over the
 * text in turn, and what it finds is handed to `hide` as a finished link.
 */
import { settings } from '../../foundation/settings'
import { anchor } from './anchor'
import { hide, inText, type Step } from './rendering'

/** Omits top-level domains that are more often file extensions ("notes.md", "run.sh"). */
const domains = [
  'com|org|net|edu|gov|mil|int|info|biz|name|pro|app|dev|page|wiki|blog|news|shop|store|site|online|cloud|tech|xyz|eu',
  'ac|ae|ai|ar|at|au|be|bg|br|by|ca|ch|cl|cn|co|cy|cz|de|dk|ec|ee|eg|es|fi|fm|fr|gg|gr|hk|hr|hu|id|ie|il|in|io|ir|is',
  'it|jp|ke|kr|kz|li|lt|lu|lv|ly|ma|me|mx|my|ng|nl|no|nz|pe|ph|pk|pt|ro|ru|sa|se|sg|si|sk|th|tn|to|tr|tv|tw|ua|uk|us',
  'uy|uz|ve|vn|za',
].join('|')

/**
 * The text is already escaped, so `&amp;` may be part of an address, while any other entity, such
 * as `&lt;`, ends it.
 */
const rest = '(?:&amp;|[^\\s&])'
const host = '(?:[a-z\\d-]+\\.)+'
/** Match only at the start of a word, or long words would be slow. */
const begin = '(?<![\\w.@+-])'

/**
 * The order counts: a full URL is taken before the later forms can link just the host in it. An
 * empty `mark` is found in every text, so phone numbers have no such shortcut.
 */
const forms = [
  { setting: 'AutoLinker_Urls_Scheme', mark: '://', pattern: `(?<![a-z])https?://[^\\s!-/:-?]${rest}*`, scheme: '' },
  { setting: 'AutoLinker_Email', mark: '@', pattern: `${begin}[\\w.+-]+@${host}[a-z]{2,}`, scheme: 'mailto:' },
  { setting: 'AutoLinker_Urls_www', mark: 'www.', pattern: `${begin}www\\.${rest}+`, scheme: 'http://' },
  {
    setting: 'AutoLinker_Urls_TLD',
    mark: '.',
    pattern: `${begin}${host}(?:${domains})(?![\\w@-]|\\.\\w)(?:[:/?#]${rest}*)?`,
    scheme: 'http://',
  },
  {
    setting: 'AutoLinker_Phone',
    mark: '',
    pattern: `${begin}(?:\\+\\d[\\d ()-]{6,18}\\d|\\(\\d{3}\\) ?\\d{3}-\\d{4}|\\d{3}-\\d{3}-\\d{4})(?![\\w-])`,
    scheme: 'tel:',
  },
] as const

/** A quick test that skips most texts. */
const likely = /\w[.@:][\w/]|\d[ )-]{1,2}\d|\+\d/

/** Strips trailing punctuation and unmatched closing brackets from an address. */
const withoutEnd = (address: string) => {
  let end = address.length
  while (/[.,:;!?*_~)\]]/.test(address[end - 1])) {
    if (address.endsWith('&amp;', end) || (address[end - 1] === ')' && address.includes('('))) break
    end--
  }
  return address.slice(0, end)
}

/** Links bare URLs, email addresses and phone numbers. */
export const autoLinks = (): Step | false => {
  const wanted = forms
    .filter(({ setting }) => settings.get(setting))
    .map(({ mark, pattern, scheme }) => ({ mark, scheme, pattern: new RegExp(pattern, 'gi') }))
  const shorten = settings.get('AutoLinker_StripPrefix')

  return (
    settings.get('AutoLinker') === true &&
    ((message) => {
      if (!likely.test(message.html)) return
      for (const { mark, pattern, scheme } of wanted) {
        if (!message.html.includes(mark)) continue
        message.html = inText(message.html, (text) =>
          text.replace(pattern, (found) => {
            const address = withoutEnd(found)
            const label = shorten ? address.replace(/^https?:\/\/(www\.)?/i, '') : address
            // "(555) 010-0199" keeps its label but links to `tel:5550100199`.
            const target = scheme === 'tel:' ? address.replace(/[^\d+]/g, '') : address
            // What `withoutEnd` cut off goes back into the text after the link.
            return hide(message, anchor(scheme + target, label), address) + found.slice(address.length)
          }),
        )
      }
    })
  )
}
