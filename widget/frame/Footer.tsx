import type { JSX } from 'solid-js'
import { t } from '../languages/translate'

const productSite = 'https://parlonet.example'

const PoweredBy = () => {
  const around = () => t('Powered by Parlonet').split('Parlonet')
  return (
    <p class="powered-by">
      {around()[0]}
      <a href={productSite} target="_blank" rel="noopener noreferrer">
        Parlonet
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
