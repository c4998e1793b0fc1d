/*
 * Asks for consent to the processing of personal data before a chat. Both texts go through the
 * inline Markdown renderer, and the button only records the consent in the shared state.
 */
import './notices.css'
import { Button } from '../controls/Button'
import { Page } from '../frame/Page'
import { t } from '../languages/translate'
import { renderInlineMarkdown } from '../messages/markdown'
import { setState, state } from '../state/store'

/**
 * The English text is also the key to its translation, so it must match the table letter for
 * letter, odd spellings included. Brackets without an address behind them stay text.
 */
const consentText = () =>
  state.config.messages.dataProcessingConsentText ||
  t(
    'The controller of your personal data is [Company Name], with registered office at [Company Address]. To start the chat you agree that your personal data shall be processed and trasmitted in accordance with the General Data Protection Regulation (GDPR).',
  )

const instructions = () =>
  t('Go to **menu options → Forget/Remove my personal data** to request the immediate removal of your data.')

/** The router leaves the screen as soon as the consent is there. */
const agree = () => setState({ gdpr: { accepted: true } })

export default function GDPR() {
  return (
    <Page class="gdpr">
      <p dir="auto">{renderInlineMarkdown(consentText())}</p>
      <p class="gdpr__instructions" dir="auto">
        {renderInlineMarkdown(instructions())}
      </p>
      <Button onClick={agree}>{t('I Agree')}</Button>
    </Page>
  )
}
