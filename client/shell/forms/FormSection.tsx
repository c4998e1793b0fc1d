import { type JSX, Show } from 'solid-js'
import './formSection.css'

/** Fields that belong together, under a heading. */
export const FormSection = (props: { title: JSX.Element; description?: string; children: JSX.Element }) => (
  <section class="pn-form-section">
    <header>
      <h2 class="pn-form-section__title">{props.title}</h2>
      <Show when={props.description}>
        <p class="pn-input__description">{props.description}</p>
      </Show>
    </header>
    {props.children}
  </section>
)
