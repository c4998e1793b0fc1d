/*
 * Shows the services in a table on a page of their own. The pager calls the loader, which checks
 * the server's answer and gives back all the rows at once, with no further pages to fetch. The
 * exported dependency links the list to the creation form: a change there makes the pager load
 * again.
 */
import { date, listOf, passing, record, title } from '../../foundation/data/checks'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { Dependency } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { pager } from '../../platform/requests'
import { template } from '../../platform/templates'
import { PagedTable } from '../../shell/lists/PagedTable'
import { Page } from '../../shell/pages/Page'
import { organizationName } from '../organizations'
import type { Service } from './names'

/** For a service that is created while the list is on screen. */
export const serviceList = new Dependency()

/**
 * The cells read `usernames.length` and the organisation's name without testing for them, so a
 * record that lacks them mustn't reach the table.
 */
const checkService = record<Service>(
  [
    [listOf(title), 'usernames'],
    [date, 'createdAt'],
    [record(), 'organization'],
  ],
  ['usernames', 'organization', 'createdAt'],
)

const loadAll = async () => {
  const services = passing(checkService, await realtime.call('getServiceList'))
  // A service comes without an id, so its place in the answer serves as one. It holds for a single
  // load only, as a new service may shift the others. The total counts what passed the check.
  return { rows: services.map((service, place) => ({ ...service, _id: String(place) })), total: services.length }
}

const ServiceList = template('vyloServiceList', {
  setup: () => ({ services: pager(loadAll, () => serviceList.depend()) }),
  view: ({ services }) => (
    <Page title={t('Service')}>
      <PagedTable
        label={t('SERVICES')}
        pager={services}
        columns={[
          { label: t('Name'), cell: ({ name }) => <bdi>{name}</bdi> },
          { label: t('EMPLOYEES'), cell: ({ usernames }) => usernames.length },
          { label: t('Organization_Name'), cell: ({ organization }) => <bdi>{organizationName(organization)}</bdi> },
          { label: t('Created_at'), secondary: true, cell: ({ createdAt }) => DateFormat.timeAgo(createdAt) },
        ]}
      />
    </Page>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloServiceList: typeof ServiceList
  }
}
