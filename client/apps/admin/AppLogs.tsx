import { createEffect, createSignal, For, Match, Show, Switch } from 'solid-js'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { colouredJson } from '../../messages/text/colouredJson'
import { Markup } from '../../platform/markup'
import { latest } from '../../platform/requests'
import { router } from '../../platform/router'
import { Icon } from '../../shell/look/Icon'
import { Page, PageContent } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import type { AppLog } from '../records'
import { Apps } from './Apps'
import { needsEngine } from './EngineGate'
import { CloseButton, ErrorBlock } from './pieces'

// Stack traces arrive with their line breaks escaped twice.
const jsonStringify = (value: unknown) => colouredJson(value).replaceAll('\\\\n', '<br>')

/** Its entries are drawn, and highlighted, only once it is opened. */
const LogSection = (props: { log: AppLog }) => {
  const [open, setOpen] = createSignal(false)
  return (
    <details class="app-log" onToggle={(event) => setOpen(event.currentTarget.open)}>
      <summary>
        {DateFormat.formatToTheSecond(new Date(props.log._createdAt))}: "{props.log.method}" ({props.log.totalTime}ms)
        <Icon name="arrow-down" />
      </summary>
      <Show when={open()}>
        <Show when={props.log.instanceId}>
          <p>Instance: {props.log.instanceId}</p>
        </Show>
        <For each={props.log.entries}>
          {({ severity, timestamp, caller, args }) => (
            <>
              <p>
                {severity}: {timestamp} (Caller: {caller})
              </p>
              <Markup as="pre" class="pn-code" html={jsonStringify(args)} />
            </>
          )}
        </For>
      </Show>
    </details>
  )
}

export const AppLogs = needsEngine((props: { appId: string }) => {
  const [name, setName] = createSignal('')
  const [result, setResult] = createSignal<{ logs?: AppLog[]; error?: Error }>({})
  const request = latest((appId: string) => Promise.all([Apps.getApp(appId), Apps.getAppLogs(appId)]))

  const load = () => {
    setResult({})
    request.run(props.appId).then(
      ([app, logs]) => {
        setName(app.name)
        setResult({ logs })
      },
      (error) => setResult({ error }),
    )
  }
  createEffect(load)

  return (
    <Page
      title={t('View_the_Logs_for', { name: name() })}
      actions={
        <>
          <button type="button" class="pn-button pn-button--primary" onClick={load}>
            <Icon name="reload" />
            {t('Refresh')}
          </button>
          <CloseButton onClick={() => router.go('apps')} />
        </>
      }
    >
      <PageContent>
        <Switch fallback={<Loading />}>
          <Match when={result().logs}>
            <For each={result().logs} fallback={<p class="pn-empty">{t('No_results_found')}</p>}>
              {(log) => <LogSection log={log} />}
            </For>
          </Match>
          <Match when={result().error}>
            <h2 class="app-log__failure">{result().error?.message}</h2>
            <ErrorBlock />
          </Match>
        </Switch>
      </PageContent>
    </Page>
  )
})
