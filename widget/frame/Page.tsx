import type { JSX } from 'solid-js'
import { Footer } from './Footer'

/** The body of a screen that has some text and a form or a button. */
export const Page = (props: { class?: string; children: JSX.Element }) => (
  <>
    <main class={`page ${props.class ?? ''}`}>{props.children}</main>
    <Footer />
  </>
)
