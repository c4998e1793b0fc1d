/*
 * Draws a label and tells what is inside it, through a context, that it is in one.
 */
import { createContext, splitProps, useContext } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxProps } from '../box/props'

const InLabel = createContext(false)

/** A `span` inside another label, because labels must not nest. */
export const Label = (props: BoxProps) => {
  const [own, rest] = splitProps(props, ['disabled', 'required'])
  // Read outside the provider below, so it tells of an outer label, not of this one.
  const tag = useContext(InLabel) ? 'span' : 'label'
  return (
    <InLabel.Provider value={true}>
      <Box is={tag} componentClassName="pnx-label" mod-disabled={own.disabled} mod-required={own.required} {...rest} />
    </InLabel.Provider>
  )
}
