import { OwnMarkup, parsed, safeAddress } from '../../platform/markup'
import { linkSchemes } from './anchor'

/**
 * The last gate of every text. The steps build markup as strings, each for its own part; here the whole is parsed where
 * nothing loads or runs, and held against all that they are meant to make.
 */

/** Elements that have a class at most. */
const plain = [
  'br|hr|p|h[1-6]|ul|li|pre|table|thead|tbody|tr|span|strong|em|strike|del',
  'span class="(?:copyonly|highlight-text|message-color|katex(?:-display)?|katex-error katex-(?:block|inline)-error)"',
  'blockquote class="background-transparent-darker-before"',
  'span class="(?:hljs-[\\w-]+(?: [a-z]+_+)*|language-[\\w-]+)"',
].join('|')

const code = 'code class="code-colors (?:inline|hljs(?: language-[\\w-]+)?)"'

const any = /^/
const address = {
  test: (value: string) =>
    safeAddress(value) !== undefined || new RegExp(`^(?:${linkSchemes() || '(?!)'})://`).test(value),
}

/** The others, with what each of their attributes may hold. */
const kinds: [start: RegExp, attributes: Record<string, { test(value: string): boolean }>][] = [
  [/^a$/, { href: address, title: any, target: /^(_blank)?$/, rel: /^(nofollow )?noopener noreferrer$/ }],
  [
    /^a class="mention-link( mention-link--(me|user|all|here|group|room))+"$/,
    { 'data-username': any, 'data-group': any, 'data-channel': any, title: any },
  ],
  [new RegExp(`^${code}$`), { translate: /^no$/ }],
  [/^img$/, { src: address, alt: any, width: /^\d+$/, height: /^\d+$/ }],
  [/^div class="inline-image"$/, { style: /^background-image: url\("[^"\\\n\r\f]+"\);$/ }],
  [/^span class="message-color-sample"$/, { style: /^background-color:#[\da-f]+$/i }],
  [/^span class="emoji( big)?"$/, { style: /^background-image:url\([^\s"'()\\]+\);$/, 'data-emoji': any, title: any }],
  [/^span class="emoji-sprite( big)?"$/, { title: any }],
  [/^li class="emoji-picker-item"$/, { role: /^option$/, 'data-emoji': any }],
  [/^ol$/, { start: /^\d+$/ }],
  [/^t[dh]$/, { align: /^(left|center|right)$/ }],
  [/^input$/, { type: /^checkbox$/, disabled: any, checked: any }],
]

const isPlain = new RegExp(`^(?:${plain})$`)

const isMade = (element: Element) => {
  const classes = element.getAttribute('class')
  const start = element.localName + (classes === null ? '' : ` class="${classes}"`)
  const allowed = isPlain.test(start) ? {} : kinds.find(([pattern]) => pattern.test(start))?.[1]
  return (
    allowed &&
    [...element.attributes].every(
      ({ name, value }) => name === 'class' || (Object.hasOwn(allowed, name) && allowed[name].test(value)),
    )
  )
}

/** There are no formulas until the TeX renderer has loaded, which brings the list of what it makes inside one. */
let isInFormula = (_element: Element) => false

export const admitFormulas = (isPart: typeof isInFormula) => {
  isInFormula = isPart
}

/** The commonest of the others, as the steps write them: a part of what `kinds` allows. */
const common = [
  `${code} translate="no"`,
  'span class="emoji-sprite(?: big)?" title="[^"]*"',
  'a href="https?://[^"]*" target="_blank" rel="noopener noreferrer"',
].join('|')

/** Most texts hold nothing else, and need no parser to tell. */
const needsParser = new RegExp(`<(?!/\\w+>|(?:${plain}|${common})>)`)

/** The first element that no step makes. */
const strangerIn = (html: string) =>
  needsParser.test(html)
    ? [...parsed(html).querySelectorAll('*')].find((element) => !isMade(element) && !isInFormula(element))
    : undefined

/** Vouches for markup, or returns undefined if it holds anything that no step is meant to make. */
export const admit = (html: string) => {
  const stranger = strangerIn(html)
  // biome-ignore lint/plugin: this is the gate
  if (!stranger) return new OwnMarkup(html)
  console.warn('Unexpected markup in a text:', (stranger.cloneNode() as Element).outerHTML)
}
