/*
 * Draws one element or component from a box's properties and from the record that wrappers hand
 * down through context. `Box` picks up that record as an accessor and passes it on unread, so a
 * changed wrapper updates classes and styles without a new element. `draw` then chooses between a
 * tag and a component. Either way the content is shielded, so a wrapper affects only the nearest
 * box.
 */
import { type Accessor, type Component, createMemo, createRenderEffect, type JSX, splitProps, untrack } from 'solid-js'
import { assign, insert } from 'solid-js/web'
import { attributesOf, isConsumed } from './attributes'
import { modifier } from './classes'
import { type HandedDown, nothing, shielded, useProps } from './handDown'
import { type BoxProps, type ElementType, giveRef } from './props'
import { toCss } from './style'
import { useStyleSheet } from './styleSheet'

type AnyProps = BoxProps & Record<string, unknown>

/**
 * With `card` and `mod-small` the result is `pnx-box card card--small`, then the wrappers'
 * classes, then the caller's own.
 */
const classesOf = (props: AnyProps, above: HandedDown) => {
  const { componentClassName, className, richText } = props
  let classes = 'pnx-box'
  classes += modifier('pnx-box', 'invisible', props.invisible)
  if (richText) classes += ` pnx-box--${richText}`
  classes += modifier('pnx-box', 'text-color', props.textColor)
  classes += modifier('pnx-box', 'text-style', props.textStyle)
  if (componentClassName) {
    classes += ` ${componentClassName}`
    for (const key of Object.keys(props)) {
      if (key.startsWith('mod-')) classes += modifier(componentClassName, key.slice(4), props[key])
    }
  }
  if (above.className) classes += ` ${above.className}`
  return className ? `${classes} ${className}` : classes
}

/**
 * The box's style is spread last and wins over the wrappers' for the same key. The result is falsy
 * when neither has a style.
 */
const styleOf = ({ style }: AnyProps, above: HandedDown) =>
  (above.style || style) && { ...toCss(above.style ?? {}), ...toCss(style ?? {}) }

const giveRefs = (props: AnyProps, above: HandedDown, element: HTMLElement) => {
  giveRef(props.ref, element)
  above.ref?.(element)
}

/** The compiler makes a getter of every property that can change. */
const isLive = (props: AnyProps, key: string) => key in props && !!Object.getOwnPropertyDescriptor(props, key)?.get

const drawElement = (tag: string, props: AnyProps, handed: Accessor<HandedDown>) => {
  const element = document.createElement(tag)
  const assigned = {}
  let above!: HandedDown
  // One computation for all attributes. It runs at once.
  createRenderEffect(() => {
    // Kept outside the effect because `giveRefs` needs it below, once, after the first run.
    above = handed()
    const style = styleOf(props, above)
    const attributes = { className: classesOf(props, above), ...(style && { style }), ...attributesOf(props, tag) }
    // `assigned` holds the values of the last run, so `assign` can skip equal ones and clear those
    // that are gone.
    assign(element, attributes, false, true, assigned)
  })
  giveRefs(props, above, element)

  // Live children are first read inside `insert`, under the shield. A plain value exists already,
  // so no context could change it.
  if (isLive(props, 'children')) {
    const content = () => props.children
    insert(element, handed === nothing ? content : shielded(content))
  } else if ('children' in props) insert(element, props.children)
  return element
}

/**
 * The handed record is already merged into `className` and `style`, so without the shield a `Box`
 * inside `Inner` would apply it twice.
 */
const drawComponent = (Inner: Component<BoxProps>, props: AnyProps, handed: Accessor<HandedDown>) => {
  const [, rest] = splitProps(props, Object.keys(props).filter(isConsumed))
  return shielded(() => (
    <Inner
      {...rest}
      className={classesOf(props, handed())}
      style={styleOf(props, handed())}
      ref={(element) => giveRefs(props, handed(), element)}
    />
  ))
}

const draw = (is: ElementType | undefined, props: AnyProps, handed: Accessor<HandedDown>) =>
  typeof is === 'function'
    ? drawComponent(is as Component<BoxProps>, props, handed)
    : drawElement(is ?? 'div', props, handed)

/** One element, whose properties and the wrappers around it become classes of the kit's style sheet. */
export const Box = <E extends HTMLElement = HTMLElement>(given: BoxProps<E>): JSX.Element => {
  const props = given as unknown as AnyProps
  const handed = useProps()
  useStyleSheet()
  // A fixed `is` needs no memos, and the element is drawn once.
  if (!isLive(props, 'is')) return draw(props.is, props, handed)

  const is = createMemo(() => props.is)
  const drawn = createMemo(() => {
    const type = is()
    // Without `untrack`, signals read while drawing would rebuild the element. Only a different
    // type may do that, and the `is` memo holds back equal values.
    return untrack(() => draw(type, props, handed))
  })
  return drawn as unknown as JSX.Element
}

/** Returns a `Box` with its class and element preset. */
Box.extend =
  <E extends HTMLElement = HTMLElement>(componentClassName: string, is?: ElementType) =>
  (props: BoxProps<E>) => <Box is={is} componentClassName={componentClassName} {...props} />
