/*
 * Draws the pictures of apps: a small one that is an element, and a whole block that shows a word
 * until its picture has loaded.
 */
import { createSignal, Show } from 'solid-js'
import { BLOCK_CONTEXT, type ElementProps } from './kitContext'
import type { Picture } from './model'

export const Thumbnail = (props: ElementProps) => (
  <img
    class="app-blocks__thumbnail"
    classList={{ 'app-blocks__thumbnail--small': props.context === BLOCK_CONTEXT.CONTEXT }}
    src={props.element.imageUrl}
    alt={props.element.altText ?? ''}
  />
)

export const Media = (props: { block: Picture }) => {
  // Only the load event sets this, so a picture without an address stays hidden behind the word.
  const [loaded, setLoaded] = createSignal(false)
  return (
    <div class="app-blocks__media">
      <Show when={!loaded()}>loading</Show>
      <img
        src={props.block.imageUrl}
        alt={props.block.altText ?? ''}
        hidden={!loaded()}
        onLoad={() => setLoaded(true)}
      />
    </div>
  )
}
