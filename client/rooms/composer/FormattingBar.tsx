/*
 * Fills the formattingBar slot with a button for each entry of formattingButtons and, where
 * formulas are on, a link that shows sample syntax. A click passes the entry's pattern and the
 * text area to applyFormatting. The text area comes from the input function in the slot's data,
 * which is called only at click time, so the bar can be drawn before there is a text area.
 */
import { For, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { fillSlot } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { applyFormatting, formattingButtons } from './formatting'
import { keepFocus } from './textField'

/** An example of the formula syntax, if the server has formulas enabled. */
const formula = () => {
  if (!settings.get('Katex_Enabled')) return undefined
  // The dollar syntax wins when both are on. With neither on the result is undefined, and the link
  // is left out.
  if (settings.get('Katex_Dollar_Syntax')) return '$$KaTeX$$'
  return settings.get('Katex_Parenthesis_Syntax') ? '\\[KaTeX\\]' : undefined
}

/** The formatting buttons below the box. */
fillSlot('formattingBar', {
  view: (_, { input }) => (
    <div class="pn-message-box__toolbar-formatting">
      <For each={formattingButtons()}>
        {({ label, icon, pattern }) => (
          <button
            type="button"
            class="pn-tool pn-tool--small"
            title={t(label)}
            aria-label={t(label)}
            onMouseDown={keepFocus}
            onClick={() => applyFormatting(pattern, input()!)}
          >
            <Icon name={icon} />
          </button>
        )}
      </For>
      <Show when={formula()}>
        {(sample) => (
          <a
            href="https://katex.org/docs/supported.html"
            target="_blank"
            rel="noopener noreferrer"
            title="KaTeX"
            dir="ltr"
          >
            {sample()}
          </a>
        )}
      </Show>
    </div>
  ),
})
