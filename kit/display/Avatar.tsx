/*
 * Draws a `figure` named by the title, with an `img` in it at the same size; the image address is
 * the context's `baseUrl` joined to `url`.
 */
import { createContext, splitProps, useContext } from 'solid-js'
import { Box } from '../box/Box'
import type { BoxPropsWith } from '../box/props'
import type { Size } from '../styles/scales'

const Context = createContext({ baseUrl: '' })

export type AvatarProps = BoxPropsWith<{ url: string; title?: string; size?: `x${Size}` }>

export const Avatar = (props: AvatarProps) => {
  const [own, rest] = splitProps(props, ['url', 'title', 'size'])
  // The two parts are joined as they are, so one of them must bring any slash between them.
  const context = useContext(Context)
  const size = () => own.size ?? 'x32'
  return (
    <Box is="figure" componentClassName="pnx-avatar" aria-label={own.title} mod-size={size()} {...rest}>
      <Box is="img" componentClassName="pnx-avatar__element" mod-size={size()} src={context.baseUrl + own.url} alt="" />
    </Box>
  )
}

Avatar.Context = Context
