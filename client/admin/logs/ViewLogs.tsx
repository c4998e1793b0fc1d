/*
 * Shows the server's log as a terminal that keeps up with new lines. Live lines and the stored
 * queue flow into one list, and each change of it, once drawn, either scrolls to the end or offers
 * a button for the news. Which of the two happens depends on atBottom, which scrolling and
 * touching keep up to date. A failed queue can be retried and doesn't stop the live lines.
 */
import { For, onCleanup, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient } from '../../foundation/network/rest'
import { Streamer } from '../../foundation/network/streams'
import { filledWith } from '../../platform/markup'
import { autorun, ReactiveVar } from '../../platform/reactivity'
import { latest } from '../../platform/requests'
import { template, whenDrawn } from '../../platform/templates'
import { Icon } from '../../shell/look/Icon'
import { Page } from '../../shell/pages/Page'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import { followStream } from '../followStream'
import { ansispan } from './ansispan'
import { createLogLines } from './logLines'
import './logs.css'

/**
 * One streamer for the module, shared by each opening of the page.
 */
const stdout = new Streamer('stdout')

export const ViewLogs = template('viewLogs', {
  setup: (_: object, instance) => {
    const { lines, addLive, addQueue } = createLogLines()
    const request = latest(() => APIClient.v1.get('stdout.queue'))
    const error = new ReactiveVar<unknown>(undefined)
    // May run again while lines are on show, since addQueue skips those that the list already
    // holds. The old error goes first, so its message doesn't outlast a retry.
    const loadQueue = () => {
      error.set(undefined)
      request.run().then(
        ({ queue }) => addQueue(queue ?? []),
        (reason) => error.set(reason),
      )
    }
    followStream(stdout, 'stdout', addLive, loadQueue)

    // Looked up at each call, because the element exists only after the view is drawn. A call
    // during setup would fail.
    const terminal = () => instance.element!.querySelector('.js-terminal')!
    const hasNews = new ReactiveVar(false)
    // A plain variable on purpose: a change of position alone must not run the autorun below
    // again.
    let atBottom = true

    const goToBottom = () => {
      atBottom = true
      hasNews.set(false)
      terminal().scrollTop = terminal().scrollHeight
    }
    const checkPosition = () => {
      const { scrollTop, scrollHeight, clientHeight } = terminal()
      // Within 100 pixels counts as the end: with a scrollHeight of 2000 and a clientHeight of
      // 500, that is from a scrollTop of 1400 on.
      atBottom = scrollTop + 100 >= scrollHeight - clientHeight
      if (atBottom) hasNews.set(false)
    }
    /** Nothing may move under a finger. */
    const hold = () => {
      // Until a scroll or the end of the touch lets checkPosition decide anew, fresh lines bring
      // up the button instead of scrolling.
      atBottom = false
    }

    autorun(() => {
      // Read only to subscribe, so that this runs again whenever the list changes.
      lines()
      // Waits for the drawing, since scrollHeight has to include the new lines.
      whenDrawn(() => (atBottom ? goToBottom() : hasNews.set(true)))
    })
    // A terminal that changes its height would drift from its end, so a reader who is there is
    // taken back to it. One who is further up isn't moved.
    const sizes = new ResizeObserver(() => atBottom && goToBottom())
    whenDrawn(() => sizes.observe(terminal()))
    onCleanup(() => sizes.disconnect())

    return {
      lines,
      error: () => error.get(),
      // Holds only for an empty list: a retry with live lines on show leaves them without a
      // loading sign.
      isLoading: () => request.running() && !lines().length,
      loadQueue,
      hasNews: () => hasNews.get(),
      goToBottom,
      checkPosition,
      hold,
    }
  },
  view: (log) => (
    <Page title={t('View_Logs')}>
      <Show when={log.error()}>{(error) => <LoadFailed error={error()} onRetry={log.loadQueue} />}</Show>
      <div
        class="section view-logs__terminal js-terminal"
        role="log"
        aria-label={t('View_Logs')}
        aria-live="off"
        dir="ltr"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it
        tabIndex={0}
        onScroll={log.checkPosition}
        onTouchStart={log.hold}
        onTouchEnd={log.checkPosition}
      >
        <Show when={log.isLoading()}>
          <Loading />
        </Show>
        <For each={log.lines()}>
          {(line) => <div class="view-logs__terminal-line" ref={filledWith(() => ansispan(line.string))} />}
        </For>
        <Show when={log.hasNews()}>
          <button type="button" class="pn-button pn-button--primary new-logs" onClick={log.goToBottom}>
            <Icon name="arrow-down" />
            {t('New_logs')}
          </button>
        </Show>
      </div>
    </Page>
  ),
})
