/** Runs a script of an outside service. */
export const loadScript = (src: string) =>
  new Promise<void>((resolve, reject) => {
    const script = Object.assign(document.createElement('script'), { src })
    script.onload = () => resolve()
    script.onerror = () => {
      // A failed element never loads again, so it goes, and another attempt adds a new one.
      script.remove()
      reject(new Error('error-service-not-loaded'))
    }
    // The request starts here, when both handlers are in place.
    document.head.append(script)
  })
