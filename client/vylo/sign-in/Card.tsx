/*
 * Draws the frame around the steps of signing in: a backdrop with the logo, and in Card a box with
 * a heading inside it. Content that needs no such box can use LogoPage alone.
 */
import type { JSX } from 'solid-js'
import { Markup } from '../../platform/markup'
import { Backdrop } from '../../sign-in/LoginLayout'
import './card.css'

export const LogoPage = (props: { children: JSX.Element }) => (
  <Backdrop>
    <img class="sign-in__logo" src="vylo/images/logo/vylo-logo.svg" alt="Vylo" width="116" height="40" />
    {props.children}
  </Backdrop>
)

/** The page of each step on the way in. */
export const Card = (props: { heading: string; children: JSX.Element }) => (
  <LogoPage>
    <section class="pn-card vylo-card">
      <Markup as="h1" html={props.heading} />
      {props.children}
    </section>
  </LogoPage>
)
