/*
 * Draws the group's page with a header button that calls the server to refresh its clients, and
 * with sections that offer no reset of a whole section.
 */
import { t } from '../../foundation/language/texts'
import { realtime } from '../../platform/realtime'
import { toast } from '../../shell/overlays/toasts'
import { CallButton } from './CallButton'
import { GroupPage } from './GroupPage'
import { Section } from './Section'

const refreshClients = async () => {
  // A failed call skips the toast, and CallButton hands the error to handleError.
  await realtime.call('refreshClients')
  toast.success(t('Clients_will_refresh_in_a_few_seconds'))
}

export const AssetsGroupPage = (props: { groupId: string }) => (
  <GroupPage
    groupId={props.groupId}
    headerButtons={<CallButton request={refreshClients}>{t('Apply_and_refresh_all_clients')}</CallButton>}
    section={(section) => <Section {...section} hasReset={false} />}
  />
)
