import { Page, PageContent } from '../../shell/pages/Page'
import type { Screen } from './screen'

export const Dashboard = (props: Screen) => (
  <Page title={props.title}>
    <PageContent>
      <h2>Dashboard</h2>
    </PageContent>
  </Page>
)
