/*
 * Shows the foot of a screen: the caller's own content first, then a line with its options beside
 * the linked logo.
 */
import type { JSX } from 'solid-js'
import { t } from '../languages/translate'

const productSite = 'https://parlonet.example'

const BrandLogo = () => (
  <svg class="powered-by__logo" viewBox="0 0 112 28" width="60" role="img" aria-label="Parlonet">
    <path d="M8 0h12a8 8 0 0 1 8 8v12a8 8 0 0 1-8 8H2a2 2 0 0 1-2-2V8a8 8 0 0 1 8-8z" />
    <text x="36" y="21" textLength="76" lengthAdjust="spacingAndGlyphs">
      Parlonet
    </text>
  </svg>
)

const PoweredBy = () => {
  // Splitting at the name puts the logo where each translation has it: 'Powered by Parlonet' gives
  // 'Powered by ' and an empty second part.
  const around = () => t('Powered by Parlonet').split('Parlonet')
  return (
    <p class="powered-by">
      {around()[0]}
      <a href={productSite} target="_blank" rel="noopener noreferrer">
        <BrandLogo />
      </a>
      {around()[1]}
    </p>
  )
}

export const Footer = (props: { options?: JSX.Element; children?: JSX.Element }) => (
  <footer class="footer">
    {props.children}
    <div class="footer__line">
      {props.options}
      <PoweredBy />
    </div>
  </footer>
)
