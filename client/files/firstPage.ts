import libraryURL from 'pdfjs-dist/legacy/build/pdf.min.mjs?url'
import workerURL from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url'

/** Draws the first page of a PDF at half its size. */
export const drawFirstPage = async (url: string, canvas: HTMLCanvasElement) => {
  // Served as it comes: bundling it again would only slow down every build.
  const pdf: typeof import('pdfjs-dist') = await import(/* @vite-ignore */ libraryURL)
  pdf.GlobalWorkerOptions.workerSrc = workerURL
  // Where the server answers range requests, only what the first page needs is fetched.
  const loading = pdf.getDocument({ url, disableAutoFetch: true, disableStream: true })
  try {
    const page = await (await loading.promise).getPage(1)
    const { width, height } = page.getViewport({ scale: 1 })
    // A page may claim any size.
    const scale = Math.min(0.5, 1000 / Math.max(width, height))
    const viewport = page.getViewport({ scale: scale * devicePixelRatio })
    canvas.width = viewport.width
    canvas.height = viewport.height
    canvas.style.inlineSize = `${width * scale}px`
    await page.render({ canvas, viewport }).promise
  } finally {
    await loading.destroy()
  }
}
