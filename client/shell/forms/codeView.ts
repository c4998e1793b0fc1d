/*
 * Builds a CodeMirror editor inside a given element and returns the functions that steer it. What
 * the user types goes out through `onChange`; what the caller sets comes in through `setText`,
 * marked so that it isn't echoed back. The language and the read-only state sit in compartments
 * that start empty: one is filled when the language has loaded, the other by `setReadOnly`.
 */
import { closeBrackets, closeBracketsKeymap } from '@codemirror/autocomplete'
import { defaultKeymap, history, historyKeymap } from '@codemirror/commands'
import {
  bracketMatching,
  defaultHighlightStyle,
  foldGutter,
  foldKeymap,
  HighlightStyle,
  indentOnInput,
  LanguageDescription,
  syntaxHighlighting,
} from '@codemirror/language'
import { languages } from '@codemirror/language-data'
import { highlightSelectionMatches, searchKeymap } from '@codemirror/search'
import { Annotation, Compartment, EditorState } from '@codemirror/state'
import {
  EditorView,
  highlightActiveLine,
  highlightTrailingWhitespace,
  keymap,
  lineNumbers,
  placeholder,
} from '@codemirror/view'

export interface CodeEditorProps {
  /** The editor's accessible name. */
  label: string
  value: string | undefined
  onChange?: (text: string) => void
  /** The name or media type of a language, read once. JavaScript unless given. */
  mode?: string
  id?: string
  placeholder?: string
  readOnly?: boolean
}

/** Modes that the editor knows under another name. */
const aliases: Record<string, string> = { htmlmixed: 'html', htmlembedded: 'html', gfm: 'markdown', clike: 'c' }

/**
 * Strips the front of a media type, so "text/x-java" becomes "java", while a plain name such as
 * "htmlmixed" passes unchanged and is then looked up in `aliases`. An unknown name gives null, and
 * the text stays without highlighting.
 */
const languageOf = (mode: string) => {
  const name = mode.replace(/^\w+\/(x-)?/, '')
  return LanguageDescription.matchLanguageName(languages, aliases[name] ?? name)
}

const look = EditorView.theme({
  '&': { height: '100%' },
  '&.cm-focused': { outline: 'none' },
  '.cm-scroller': { font: 'var(--type-code)' },
  '.cm-gutters': { borderColor: 'var(--line)', color: 'var(--text-secondary)', backgroundColor: 'var(--raised)' },
  '&:not(.cm-focused) .cm-activeLine': { backgroundColor: 'transparent' },
})

/** The editor's own colours that are too pale to read, above all on the active line. */
const darker: Record<string, string> = {
  '#085': 'var(--success-strong)',
  '#e40': 'var(--danger-strong)',
  '#f00': 'var(--danger-strong)',
}

/**
 * Styles without a colour, such as those that only set bold, pass through untouched.
 */
const colors = HighlightStyle.define(
  defaultHighlightStyle.specs.map((style) =>
    style.color in darker ? { ...style, color: darker[style.color] } : style,
  ),
)

/** Marks a text that the screen has set, which is not reported back as an edit. */
const fromOutside = Annotation.define<boolean>()

/**
 * Only `onChange` is read anew at each edit. The other props are read once here, so later changes
 * to the text or to `readOnly` must come through the returned functions.
 */
export const createCodeView = (parent: HTMLElement, props: CodeEditorProps) => {
  // A compartment lets its part of the setup be swapped in the running editor, which keeps the
  // text, the caret and the undo history.
  const [language, access] = [new Compartment(), new Compartment()]
  const view = new EditorView({
    parent,
    doc: props.value,
    extensions: [
      look,
      lineNumbers(),
      foldGutter(),
      history(),
      indentOnInput(),
      bracketMatching(),
      closeBrackets(),
      highlightActiveLine(),
      highlightTrailingWhitespace(),
      highlightSelectionMatches(),
      syntaxHighlighting(colors),
      props.placeholder ? placeholder(props.placeholder) : [],
      keymap.of([...closeBracketsKeymap, ...defaultKeymap, ...searchKeymap, ...historyKeymap, ...foldKeymap]),
      language.of([]),
      access.of([]),
      EditorView.lineWrapping,
      EditorView.contentAttributes.of({ 'aria-label': props.label, ...(props.id && { id: props.id }) }),
      EditorView.updateListener.of(({ docChanged, transactions, state }) => {
        // An update can carry several transactions; a single marked one is enough to keep it from
        // being reported.
        const edited = docChanged && !transactions.some((transaction) => transaction.annotation(fromOutside))
        if (edited) props.onChange?.(state.doc.toString())
      }),
    ],
  })

  // Without its extras, which add a closing tag that people go on to write themselves.
  languageOf(props.mode ?? 'javascript')
    ?.load()
    .then((support) => view.dispatch({ effects: language.reconfigure(support.language) }), console.error)

  return {
    // An edit reported through `onChange` usually comes back here as the new value. It then equals
    // the document, and returning early keeps the caret in place, which replacing the whole text
    // would not.
    setText(text: string) {
      if (text === view.state.doc.toString()) return
      view.dispatch({
        changes: { from: 0, to: view.state.doc.length, insert: text },
        annotations: fromOutside.of(true),
      })
    },
    // Stops the user's edits, but not `setText`, which dispatches its change directly.
    setReadOnly: (readOnly: boolean) =>
      view.dispatch({ effects: access.reconfigure(EditorState.readOnly.of(readOnly)) }),
    // Needs no `this`, so it can be handed over as a bare cleanup function.
    destroy: () => view.destroy(),
  }
}
