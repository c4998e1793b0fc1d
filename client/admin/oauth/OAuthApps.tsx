/*
 * Lists the registered OAuth applications, each row linking to its form by id, with a button that
 * opens the same route without an id to add one.
 */
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { escapeHTML, Markup } from '../../platform/markup'
import { pager } from '../../platform/requests'
import { router } from '../../platform/router'
import { template } from '../../platform/templates'
import { PagedList } from '../../shell/lists/PagedList'
import { Icon } from '../../shell/look/Icon'
import { Page } from '../../shell/pages/Page'
import type { OAuthAppRecord } from './names'

/**
 * The result is shown as HTML by `Markup`, so the username is escaped first: a name such as '<b>'
 * appears as text. A record without a known creator gets an empty name.
 */
const created = ({ _createdAt, _createdBy }: OAuthAppRecord) =>
  t('Created_at_s_by_s', DateFormat.format(new Date(_createdAt), 'L LT'), escapeHTML(_createdBy?.username ?? ''))

export const OAuthApps = template('oauthApps', {
  setup: () => ({
    apps: pager(async () => {
      // The endpoint is asked for no range and its whole list is taken as the one page. Giving the
      // list's own length as `total` tells the pager that nothing further is to be fetched.
      const { oauthApps } = await APIClient.v1.get('oauth-apps.list')
      return { rows: oauthApps, total: oauthApps.length }
    }),
  }),
  view: ({ apps }) => (
    <Page
      title={t('OAuth_Applications')}
      actions={
        <a class="pn-button pn-button--primary" href={router.path('admin-oauth-app')}>
          {t('New_Application')}
        </a>
      }
    >
      <PagedList label={t('OAuth_Applications')} pager={apps} empty={t('There_are_no_applications')}>
        {(app) => (
          <a class="pn-row pn-row--link" href={router.path('admin-oauth-app', { id: app()._id })}>
            <span class="pn-row__body">
              <bdi>{app().name}</bdi>
              <Markup as="span" class="pn-row__note" html={created(app())} />
            </span>
            <Icon name="right-dir" />
          </a>
        )}
      </PagedList>
    </Page>
  ),
})
