/*
 * Makes the next `Box` scroll by handing classes down to it, so no extra element comes between.
 * The base class is given in every case, the others follow the props.
 */
import type { ParentProps } from 'solid-js'
import { modifier } from '../box/classes'
import { addClasses } from './addClasses'

export const Scrollable = (props: ParentProps<{ horizontal?: boolean; vertical?: boolean; smooth?: boolean }>) =>
  addClasses(
    props,
    () =>
      modifier('pnx-box', 'scrollable', true) +
      modifier('pnx-box', 'scrollable-horizontal', props.horizontal) +
      modifier('pnx-box', 'scrollable-vertical', props.vertical) +
      modifier('pnx-box', 'scrollable-smooth', props.smooth),
  )
