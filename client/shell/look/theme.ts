import { onCleanup } from 'solid-js'
import { settings } from '../../foundation/settings'
import { autorun } from '../../platform/reactivity'

/** Keeps a custom property on the page for each of the administrator's colours. `look.css` reads them. */
export const startTheme = () =>
  autorun(() => {
    const { style } = document.documentElement
    for (const { _id, value, editor } of settings.collection.find({ _id: /theme-color-pn/i }).fetch()) {
      if (!value) continue
      const name = `--${_id.replace('theme-color-', '')}`
      style.setProperty(name, editor === 'expression' ? `var(--${value})` : String(value))
      onCleanup(() => style.removeProperty(name))
    }
  })
