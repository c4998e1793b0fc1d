import { ReactiveVar } from '../../platform/reactivity'

export interface Coloured {
  html: string
  language?: string
}

/** The words after an opening fence that name a language. */
export const languages = new Set(
  (
    '1c abnf accesslog actionscript ada angelscript apache applescript arcade cpp arduino armasm xml asciidoc aspectj ' +
    'autohotkey autoit avrasm awk axapta bash basic bnf brainfuck cal capnproto ceylon clean clojure clojure-repl ' +
    'cmake coq cos crmsh crystal cs csp css d markdown dart delphi diff django dns dockerfile dos dsconfig dts dust ' +
    'ebnf elixir elm ruby erb erlang-repl erlang excel fix flix fortran fsharp gams gauss gcode gherkin glsl gml go ' +
    'golo gradle groovy haml handlebars haskell haxe hsp htmlbars http hy inform7 ini irpf90 isbl java javascript ' +
    'jboss-cli json julia julia-repl kotlin lasso ldif leaf less lisp livecodeserver llvm lsl lua makefile ' +
    'mathematica matlab maxima mel mercury mipsasm mizar perl mojolicious monkey moonscript n1ql nginx nimrod nix ' +
    'nsis objectivec ocaml openscad oxygene parser3 pf pgsql php plaintext pony powershell processing profile prolog ' +
    'properties protobuf puppet purebasic python q qml r reasonml rib roboconf routeros rsl ruleslanguage rust sas ' +
    'scala scheme scilab scss shell smali smalltalk sml sqf sql stan stata step21 stylus subunit swift taggerscript ' +
    'yaml tap tcl tex thrift tp twig typescript vala vbnet vbscript vbscript-html verilog vhdl vim x86asm xl xquery ' +
    'zephir'
  ).split(' '),
)

/** A cache of recently highlighted code, for re-rendered messages. */
const known = new Map<string, ReactiveVar<Coloured | undefined>>()
const capacity = 300

let turn: Promise<unknown> = Promise.resolve()

export const forgetCode = () => known.clear()

/**
 * Returns highlighted code, or undefined until it is ready. Blocks are highlighted one at a time in the background, and
 * reactive callers then rerun. Without a language, it is guessed.
 */
export const coloured = (code: string, language?: string) => {
  const key = `${language ?? ''}\n${code}`
  const found = known.get(key)
  if (found) return found.get()
  const colours = new ReactiveVar<Coloured | undefined>(undefined)
  known.set(key, colours)
  if (known.size > capacity) known.delete(known.keys().next().value!)
  turn = turn
    .then(() => new Promise((resolve) => setTimeout(resolve)))
    .then(async () => colours.set(await (await import('./highlighter')).colour(code, language)))
    .catch((error) => {
      // Retry on the next render.
      known.delete(key)
      console.warn(error)
    })
  return colours.get()
}
