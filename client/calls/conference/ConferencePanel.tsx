/*
 * Draws the panel of a room's conference and leaves the taking part to `createParticipation`,
 * whose `stage` decides what is shown. A panel that is idle once drawn asks first: yes runs
 * `join`, no closes the tab bar. The container for an embedded conference is there in every stage,
 * because joining needs an element to put it in.
 */
import { Match, onCleanup, Show, Switch } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template, whenDrawn } from '../../platform/templates'
import type { RoomPanelData } from '../../rooms/roomPanel'
import { type Modal, modal } from '../../shell/overlays/modal'
import { Loading } from '../../shell/widgets/Loading'
import { Panel } from '../../shell/widgets/Panel'
import { endOfOther } from '../runningCall'
import './conference.css'
import { isConferenceEmbedded } from './conferenceApi'
import { createParticipation } from './participation'

const ConferencePanel = template('videoFlexTab', {
  setup: (data: RoomPanelData) => {
    // Set by the view's `ref`, which comes after `setup`. That is why the participation gets a
    // function and not the element.
    let area!: HTMLElement
    let question: Modal | undefined
    const close = () => data.tabBar.close()
    const { stage, join } = createParticipation(data.rid, () => area, data.tabBar)

    whenDrawn(() => {
      if (stage() !== 'idle') return
      // Without a window of its own, joining beside an embedded conference stops at 'in-another'
      // and ends no call, so there is nothing to warn about.
      const text = [t('Start_video_call'), !isConferenceEmbedded() && endOfOther()].filter(Boolean).join('. ')
      const texts = { title: t('Video_Conference'), text, confirmButtonText: t('Yes') }
      question = modal.push({ ...texts, type: 'warning', showCancelButton: true }, join, close)
    })
    // The question lies outside the panel and would outlive it, with a yes that joins for a panel
    // that is gone.
    onCleanup(() => question?.close())

    return {
      stage,
      join,
      setArea(element: HTMLElement) {
        area = element
      },
    }
  },
  view: ({ stage, join, setArea }) => (
    <Panel>
      <Show when={stage() !== 'embedded'}>
        <div class="pn-empty">
          <Switch>
            <Match when={stage() === 'joining'}>
              <Loading />
            </Match>
            <Match when={stage() === 'in-window'}>
              <h3>{t('Video_Conference')}</h3>
              <p>{t('Opened_in_a_new_window')}</p>
            </Match>
            <Match when={stage() === 'in-another'}>
              <p>{t('Conference_elsewhere')}</p>
            </Match>
          </Switch>
          <Show when={stage() === 'idle' || stage() === 'in-another'}>
            <button type="button" class="pn-button pn-button--primary" onClick={join}>
              {t('Start_video_call')}
            </button>
          </Show>
        </div>
      </Show>
      <div class="video-container" ref={setArea} />
    </Panel>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    videoFlexTab: typeof ConferencePanel
  }
}
