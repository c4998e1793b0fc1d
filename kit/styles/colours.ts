/** The rules that are the same for several sets of colour tokens. */

const states = {
  hover: ':is(:hover, .hover, .is-hovered)',
  focus: ':is(:focus, :focus-within, .focus, .is-focused)',
  active: ':is(:active, .active, .is-active)',
  disabled: ':is(:disabled, .disabled, .is-disabled, :disabled *)',
}
type State = keyof typeof states

const ring = (token: string) => `box-shadow: 0 0 0 0.375rem var(${token});`

/**
 * The four state rules weigh the same, so their order decides: disabled beats active, active beats
 * focus, and focus beats hover. That is how pressing a focused field removes its ring.
 */
const frame = (selector: string, prefix: string) => `
  ${selector} {
    border-width: var(--pnx-borders-width-x2);
    border-color: var(${prefix}border-color);
    border-radius: var(--pnx-borders-radius-x2);
    background-color: var(${prefix}background-color);
    box-shadow: none;
  }
  ${selector}${states.hover} { border-color: var(${prefix}hover-border-color); }
  ${selector}${states.focus} { border-color: var(${prefix}focus-border-color); ${ring(`${prefix}focus-shadow-color`)} }
  ${selector}${states.active} { border-color: var(${prefix}active-border-color); box-shadow: none; }
  ${selector}${states.disabled} {
    border-color: var(${prefix}disabled-border-color);
    background-color: var(${prefix}disabled-background-color);
  }`

/**
 * `:where` adds no weight. Without it the `:not` would count as a second class, and `:is` would
 * give that weight to its whole list.
 */
const framed =
  ':is(.pnx-input-box:where(:not(.pnx-input-box--undecorated)), .pnx-input-box__wrapper, .pnx-select, .pnx-autocomplete)'

/**
 * The invalid rules weigh one class more and come second, so even their resting rule, which ties
 * with the plain hover and focus rules, wins over them.
 */
export const frames =
  frame(framed, '--pnx-input-colors-') + frame(`${framed}:is(:invalid, .invalid)`, '--pnx-input-colors-invalid-')

/** Returns the declarations of a button variant in a state, or at rest. */
const paint = (variant: string, state?: State) => {
  // `danger` with `hover` gives `--pnx-button-colors-danger-hover-`; at rest the state part is
  // left out.
  const prefix = `--pnx-button-colors-${variant}-${state ? `${state}-` : ''}`
  const ground = `border-color: var(${prefix}border-color); background-color: var(${prefix}background-color);`
  if (state === 'focus') return ground + ring(`${prefix}shadow-color`)
  if (state === 'hover' || state === 'active') return `${ground} box-shadow: none;`
  // Just the resting and disabled rules set the text colour; under hover, focus and active the
  // resting one stays.
  return `${ground} color: var(${prefix}color);`
}

const face = (selector: string, variant: string) => [
  `${selector} { ${paint(variant)} }`,
  ...(['focus', 'hover', 'active', 'disabled'] as const).map(
    (state) => `${selector}${states[state]} { ${paint(variant, state)} }`,
  ),
]

/**
 * Each variant needs its own state rules, as `.pnx-button:hover` outweighs a resting
 * `.pnx-button--primary`. At equal weight the later variant wins.
 */
export const faces = [
  ...face(':is(.pnx-button, .pnx-chip)', 'secondary'),
  ...face('.pnx-button--primary', 'primary'),
  ...face('.pnx-button--primary-danger', 'danger'),
].join('\n')

/**
 * Each key serves both as a pseudo-class and as the state's name in the tokens.
 */
const forcing = { hover: 'is-hovered', active: 'is-active', focus: 'is-focused', disabled: 'is-disabled' }

/** A fake element takes its state from the native input before it, or from a class on its root. */
const fake = (block: string, variant: string, condition = '') => [
  `.${block}__input${condition} + .${block}__fake { ${paint(variant)} }`,
  ...Object.entries(forcing).map(
    ([state, forced]) =>
      `.${block}__input${condition}:is(:${state}, .${forced} > *) + .${block}__fake { ${paint(variant, state as State)} }`,
  ),
]

/**
 * A checked box at rest ties in weight with the hover rule of `empty`, so the checked rules have
 * to come after the unchecked ones.
 */
export const fakes = [
  ...fake('pnx-check-box', 'empty'),
  ...fake('pnx-check-box', 'primary', ':is(:checked, :indeterminate)'),
  ...fake('pnx-radio-button', 'empty'),
  ...fake('pnx-radio-button', 'primary', ':checked'),
  ...fake('pnx-toggle-switch', 'off'),
  ...fake('pnx-toggle-switch', 'primary', ':checked'),
].join('\n')
