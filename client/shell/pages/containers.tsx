/*
 * Lets a caller show a template as a page by passing its name as `pageTemplate`. One frame adds
 * the header and the padded body; the other draws the template bare.
 */
import { t } from '../../foundation/language/texts'
import { Include, type TemplateName, template } from '../../platform/templates'
import { Page } from './Page'

/** Frames around a page that is chosen by the name of its template. */

interface Titled {
  pageTemplate: TemplateName
  i18nPageTitle?: string
  pageTitle?: string
}

/**
 * The translation key wins over the literal title; with neither, the title is empty.
 */
const PageContainer = template('pageContainer', {
  view: (_, data: Titled) => (
    <Page title={data.i18nPageTitle ? t(data.i18nPageTitle) : (data.pageTitle ?? '')}>
      <div class="pn-page">
        <Include name={data.pageTemplate} />
      </div>
    </Page>
  ),
})

const PageCustomContainer = template('pageCustomContainer', {
  view: (_, data: Titled) => <Include name={data.pageTemplate} />,
})

declare module '../../platform/templates' {
  interface Templates {
    pageContainer: typeof PageContainer
    pageCustomContainer: typeof PageCustomContainer
  }
}
