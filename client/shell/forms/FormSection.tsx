/*
 * Draws a section whose header holds the title and, where given, an icon before it and a
 * description under it, then puts the fields below in the order the caller wrote them.
 */
import { type JSX, Show } from 'solid-js'
import type { IconName } from '../../foundation/icons'
import { Icon } from '../look/Icon'
import './formSection.css'

/** Fields that belong together, under a heading. */
export const FormSection = (props: {
  title: JSX.Element
  icon?: IconName
  description?: string
  children: JSX.Element
}) => (
  <section class="pn-form-section">
    <header>
      <h2 class="pn-form-section__title">
        <Show when={props.icon}>{(icon) => <Icon name={icon()} />}</Show>
        {props.title}
      </h2>
      <Show when={props.description}>
        <p class="pn-input__description">{props.description}</p>
      </Show>
    </header>
    {props.children}
  </section>
)
