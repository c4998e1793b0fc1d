/*
 * Keeps the open dialogs in a map and hands the operations on it to everything below through a
 * context. `ModalStack` holds the map in a signal, and `ModalContainer` reads it from the context
 * to draw the top dialog. Each change sets a new map, since a signal tells its readers nothing
 * when the same object is set again.
 */
import {
  type Accessor,
  type Component,
  createContext,
  createMemo,
  createSignal,
  For,
  type ParentProps,
  Show,
  useContext,
} from 'solid-js'
import { Dynamic, Portal } from 'solid-js/web'
import { Box } from '../box/Box'
import { AnimatedVisibility } from '../layout/AnimatedVisibility'

interface Dialog {
  content: Component
}

type Entry = Dialog & { id: unknown }

interface Stack {
  /** By id, the top one last. */
  stack: Accessor<ReadonlyMap<unknown, Dialog>>
  open: (entry: Entry) => void
  update: (entry: Entry) => void
  push: (entry: Entry) => void
  pop: () => void
  close: () => void
}

/**
 * Has no default, so `useModalStack` returns undefined outside a `ModalStack`.
 */
const ModalContext = createContext<Stack>()
export const useModalStack = () => useContext(ModalContext)

export const ModalBackdrop = () => <Box componentClassName="pnx-modal__backdrop" />

export const ModalPortal = (props: ParentProps<{ rootElement?: Element }>) => (
  <Portal mount={props.rootElement}>{props.children}</Portal>
)

/** Draws the top dialog of the stack over a backdrop. */
export const ModalContainer = () => {
  const stack = useModalStack()?.stack
  if (!stack) return undefined
  // Rows go by id, so new content under a known id is drawn in the same row. A covered dialog
  // leaves the page and is created anew when it is on top again, without the state it held itself.
  const ids = createMemo(() => [...stack().keys()])
  return (
    <ModalPortal>
      <Show when={ids().length > 0}>
        <ModalBackdrop />
      </Show>
      <For each={ids()}>
        {(id, index) => (
          <AnimatedVisibility visibility={index() === ids().length - 1 ? 'visible' : 'hidden'}>
            <Dynamic component={stack().get(id)?.content} />
          </AnimatedVisibility>
        )}
      </For>
    </ModalPortal>
  )
}

export const ModalStack = (props: ParentProps) => {
  const [stack, setStack] = createSignal<ReadonlyMap<unknown, Dialog>>(new Map())
  // Whatever was on the stack is dropped.
  const open = ({ id, ...dialog }: Entry) => void setStack(new Map([[id, dialog]]))
  const operations: Stack = {
    stack,
    open,
    update: open,
    // A map keeps the place of a key it already has: pushing 'first' onto 'first', 'second'
    // replaces its content but doesn't raise it.
    push: ({ id, ...dialog }) => void setStack((stack) => new Map(stack).set(id, dialog)),
    // An empty stack returns the same map, so nothing is drawn again.
    pop: () => void setStack((stack) => (stack.size ? new Map([...stack].slice(0, -1)) : stack)),
    close: () => void setStack(new Map()),
  }
  // The container must be inside the provider, where it finds the stack.
  return (
    <ModalContext.Provider value={operations}>
      {props.children}
      <ModalContainer />
    </ModalContext.Provider>
  )
}
