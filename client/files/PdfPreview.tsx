import { onCleanup, Show } from 'solid-js'
import { ReactiveVar } from '../platform/reactivity'
import { fillSlot, whenDrawn } from '../platform/templates'
import { Loading } from '../shell/widgets/Loading'
import { drawFirstPage } from './firstPage'
import './pdfPreview.css'

/** The first page of a PDF, drawn once it comes into view. If that fails, the title alone remains. */
fillSlot('pdfPreview', {
  setup: (data) => {
    const state = new ReactiveVar<'loading' | 'drawn' | 'failed'>('loading')
    const observer = new IntersectionObserver((entries) => {
      const frame = entries.find(({ isIntersecting }) => isIntersecting)?.target
      if (!frame) return
      observer.disconnect()
      drawFirstPage(data.address, frame.querySelector('canvas')!).then(
        () => state.set('drawn'),
        () => state.set('failed'),
      )
    })
    onCleanup(() => observer.disconnect())
    // An element that is observed before it is in the page is never let go.
    return { state, watch: (frame: Element) => whenDrawn(() => observer.observe(frame)) }
  },
  view: ({ state, watch }, data) => (
    <div ref={watch} class="attachment-pdf" hidden={state.get() === 'failed'}>
      <Show when={state.get() === 'loading'}>
        <div class="attachment-pdf-loading">
          <Loading />
        </div>
      </Show>
      <canvas class="attachment-canvas" role="img" aria-label={data.title} hidden={state.get() !== 'drawn'} />
    </div>
  ),
})
