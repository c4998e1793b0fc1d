import type { JSX } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Include, type TemplateName, template } from '../../platform/templates'
import { Page } from './Page'

/** Frames around a page that is chosen by the name of its template. */

interface Titled {
  pageTemplate: TemplateName
  i18nPageTitle?: string
  pageTitle?: string
  noScroll?: boolean
}

const page = (_: unknown, data: Titled): JSX.Element => (
  <Page title={data.i18nPageTitle ? t(data.i18nPageTitle) : (data.pageTitle ?? '')}>
    <div class="pn-page" classList={{ 'pn-page--no-scroll': data.noScroll }}>
      <Include name={data.pageTemplate} />
    </div>
  </Page>
)

const PageContainer = template('pageContainer', { view: page })
const PageSettingsContainer = template('pageSettingsContainer', { view: page })
const PageCustomContainer = template('pageCustomContainer', {
  view: (_, data: Titled) => <Include name={data.pageTemplate} />,
})

declare module '../../platform/templates' {
  interface Templates {
    pageContainer: typeof PageContainer
    pageSettingsContainer: typeof PageSettingsContainer
    pageCustomContainer: typeof PageCustomContainer
  }
}
