let recording: Changes | undefined

/** If changes are being recorded, stores the undo function that `describe` returns. */
export const remember = (describe: () => () => void) => recording?.add(describe())

/** Changes to collections that can be undone. A record that was changed since stays as it is. */
export class Changes {
  readonly #undos: (() => void)[] = []

  add(undo: () => void) {
    this.#undos.push(undo)
  }

  run<R>(work: () => R): R {
    const outer = recording
    recording = this
    try {
      return work()
    } finally {
      recording = outer
    }
  }

  undo() {
    for (const undo of this.#undos.splice(0).reverse()) undo()
  }
}
