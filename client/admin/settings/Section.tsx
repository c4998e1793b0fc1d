/*
 * Draws a section as an accordion item with a field for each setting id, and optionally a help
 * text, a reset button and further children. Whether it is unfolded is kept here, while whether it
 * has changed or can be reset is asked of the shared settings state by group and section name.
 */
import { Accordion, Button, FieldGroup } from '@parlonet/quenra'
import { createMemo, createSignal, For, type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { Markup } from '../../platform/markup'
import { labelOf } from './labels'
import { Setting } from './Setting'
import { settingsState } from './settingsState'

export interface SectionProps {
  groupId: string
  /** Empty for the settings that stand in no section. */
  name: string
  /** Their ids. */
  settings: string[]
  /** Whether it is the only section of its group. */
  solo: boolean
  /**
   * Only an explicit false hides the button; when left out, the state decides.
   */
  hasReset?: boolean
  /** Markup. */
  help?: string
  /**
   * Drawn below the fields and the reset button.
   */
  children?: JSX.Element
}

export const Section = (props: SectionProps) => {
  const state = settingsState()
  // Folding doesn't discard the fields: after opening and closing, `expanded` is false, but
  // `wasOpened` returns its earlier true and stays so for as long as the section is drawn.
  const [expanded, setExpanded] = createSignal(false)
  const alwaysOpen = () => props.solo || !props.name
  // A large group has hundreds of fields: they are built when their section is first opened.
  const wasOpened = createMemo((before) => before || expanded() || alwaysOpen(), false)
  // Marks the item, and also reaches every field, where an action button must wait until the
  // section is saved.
  const changed = createMemo(() => state.isSectionChanged(props.groupId, props.name))
  const canReset = () => props.hasReset !== false && state.canResetSection(props.groupId, props.name)

  // A nameless section has no title to click, so it has to be noncollapsible, or its fields would
  // be out of reach.
  return (
    <Accordion.Item
      data-qa-section={props.name}
      className={changed() ? 'settings-section--changed' : undefined}
      title={props.name && labelOf(props.name, props.groupId)}
      noncollapsible={alwaysOpen()}
      expanded={expanded()}
      onToggle={() => setExpanded(!expanded())}
    >
      <Show when={wasOpened()}>
        <Show when={props.help}>
          <Markup class="settings-section__help" html={props.help} />
        </Show>
        <FieldGroup>
          <For each={props.settings}>{(id) => <Setting settingId={id} sectionChanged={changed()} />}</For>
          <Show when={canReset()}>
            <Button
              danger
              ghost
              small
              data-section={props.name}
              onClick={() => state.resetSection(props.groupId, props.name)}
            >
              {t('Reset_section_settings')}
            </Button>
          </Show>
          {props.children}
        </FieldGroup>
      </Show>
    </Accordion.Item>
  )
}
