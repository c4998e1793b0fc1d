/*
 * Shows the log records of one app, each as a section that can be folded open. The app's name, for
 * the title, and its logs are loaded together, and the Refresh button and the retry after a
 * failure both repeat that same load. A section formats the arguments of its entries as
 * highlighted JSON when it is opened.
 */
import { createSignal, For, Match, Show, Switch } from 'solid-js'
import { DateFormat } from '../../foundation/language/dates'
import { t } from '../../foundation/language/texts'
import { colouredJson } from '../../messages/text/colouredJson'
import { loaded } from '../../platform/loaded'
import { Markup } from '../../platform/markup'
import { router } from '../../platform/router'
import { Icon } from '../../shell/look/Icon'
import { Page, PageContent } from '../../shell/pages/Page'
import { Loading } from '../../shell/widgets/Loading'
import { ToolButton } from '../../shell/widgets/ToolButton'
import type { AppLog } from '../records'
import { Apps } from './Apps'
import { needsEngine } from './EngineGate'
import { ErrorBlock } from './pieces'

// Stack traces arrive with their line breaks escaped twice.
const jsonStringify = (value: unknown) => colouredJson(value).replaceAll('\\\\n', '<br>')

/** Its entries are drawn, and highlighted, only once it is opened. */
const LogSection = (props: { log: AppLog }) => {
  // Follows the browser's own state of the details element, which the toggle event reports.
  // Closing a section removes its entries again, and opening it once more draws them anew.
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
  // Both requests start at once, and the answer is there when both have succeeded. If either
  // fails, the whole load fails, so logs are not shown without the app's name or the other way
  // round.
  const answer = loaded(async () => {
    const [{ name }, logs] = await Promise.all([Apps.getApp(props.appId), Apps.getAppLogs(props.appId)])
    return { name, logs }
  })

  // The title has an empty name until the answer arrives. Below it, the first match that holds is
  // drawn: an error comes before the list, and Loading shows while there is neither an error nor a
  // finished load. An app without logs gets the text for no results.
  return (
    <Page
      title={t('View_the_Logs_for', { name: answer.value()?.name ?? '' })}
      actions={
        <>
          <button type="button" class="pn-button pn-button--primary" onClick={answer.reload}>
            <Icon name="reload" />
            {t('Refresh')}
          </button>
          <ToolButton icon="cross" label={t('Close')} onClick={() => router.go('apps')} />
        </>
      }
    >
      <PageContent>
        <Switch fallback={<Loading />}>
          <Match when={answer.error() as Error | undefined}>
            {(error) => (
              <>
                <h2 class="app-log__failure">{error().message}</h2>
                <ErrorBlock onRetry={answer.reload} />
              </>
            )}
          </Match>
          <Match when={!answer.loading()}>
            <For each={answer.value()?.logs} fallback={<p class="pn-empty">{t('No_results_found')}</p>}>
              {(log) => <LogSection log={log} />}
            </For>
          </Match>
        </Switch>
      </PageContent>
    </Page>
  )
})
