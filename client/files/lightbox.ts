import PhotoSwipe, { type SlideData } from 'photoswipe'
import { accounts } from '../platform/accounts'
import { safePicture } from '../platform/safePicture'
import './lightbox.css'

let isShown = false

/** Hidden rooms stay in the page, and a side panel may repeat a picture of its room. */
const listAround = (element: Element) => element.closest('.messages-box, .room-container, body')!

const galleryOf = (picture: HTMLElement) => {
  const list = listAround(picture)
  const kind = picture.matches('.gallery-item') ? '.gallery-item' : '.room-files-image'
  return [...list.querySelectorAll<HTMLElement>(kind)].filter(
    (element) => element === picture || (listAround(element) === list && !element.matches('.room-files-image--waits')),
  )
}

const sized = ({ src, naturalWidth, naturalHeight }: HTMLImageElement) => ({
  src,
  width: naturalWidth,
  height: naturalHeight,
})

/** A picture that the page has not loaded is an empty slide until its size is known. */
const slideOf = (element: HTMLElement): SlideData => {
  const { title = element.title, description = '', src } = element.dataset
  const linked = src ?? element.getAttribute('href')
  const caption = { title, description, alt: title }
  if (!linked && element instanceof HTMLImageElement && element.naturalWidth) return { ...caption, ...sized(element) }
  return { ...caption, html: ' ', pending: safePicture(linked ?? element.getAttribute('src') ?? undefined) }
}

const loadAround = (box: PhotoSwipe, slides: SlideData[]) => {
  for (const step of [0, 1, -1]) {
    const index = (box.currIndex + step + slides.length) % slides.length
    const { pending, html, ...caption } = slides[index]
    if (!pending) continue
    slides[index].pending = undefined
    const image = new Image()
    image.onload = image.onerror = () => {
      if (box.isDestroying) return
      // The lightbox tells by itself that a picture can't be loaded, if it has a size to try.
      slides[index] = { ...caption, ...sized(image), ...(!image.naturalWidth && { width: 1, height: 1 }) }
      box.refreshSlideContent(index)
    }
    image.src = pending
  }
}

const addControls = (box: PhotoSwipe) => {
  box.ui?.registerElement({
    name: 'caption',
    appendTo: 'root',
    onInit: (caption) => {
      const [title, description] = ['div', 'small'].map((tag) => caption.appendChild(document.createElement(tag)))
      title.dir = description.dir = 'auto'
      box.on('change', () => {
        title.textContent = box.currSlide?.data.title
        description.textContent = box.currSlide?.data.description
      })
    },
  })
  if (!document.fullscreenEnabled) return
  box.ui?.registerElement({
    name: 'fullscreen',
    title: 'Toggle fullscreen',
    order: 9,
    isButton: true,
    html: '<svg class="pn-icon" aria-hidden="true"><use href="#icon-resize-full-alt"/></svg>',
    onClick: () => (document.fullscreenElement ? document.exitFullscreen() : box.element?.requestFullscreen()),
  })
}

/** Shows a picture over the whole page, with the others of its list to leaf through. */
export const openLightbox = (picture: HTMLElement) => {
  if (isShown || !picture.isConnected) return
  const gallery = galleryOf(picture)
  const slides = gallery.map(slideOf)
  const box = new PhotoSwipe({
    dataSource: slides,
    index: gallery.indexOf(picture),
    bgOpacity: 0.8,
    showHideAnimationType: 'fade',
    // The style sheet fades it in: during an animation of its own it can't turn to the next picture.
    showAnimationDuration: 0,
    hideAnimationDuration: 120,
    zoomAnimationDuration: 230,
    padding: { top: 60, bottom: 72, left: 0, right: 0 },
    preload: [1, 1],
    counter: false,
    closeTitle: 'Close (Esc)',
    zoomTitle: 'Zoom in/out',
    arrowPrevTitle: 'Previous (arrow left)',
    arrowNextTitle: 'Next (arrow right)',
  })
  const destroy = () => box.destroy()
  const stopListening = accounts.onLogout(destroy)
  // After "back" it would cover another page.
  addEventListener('popstate', destroy)
  box.on('uiRegister', () => addControls(box))
  box.on('change', () => loadAround(box, slides))
  box.on('destroy', () => {
    isShown = false
    stopListening()
    removeEventListener('popstate', destroy)
  })
  isShown = true
  box.init()
  box.element?.setAttribute('aria-label', slides[box.currIndex].title)
}
