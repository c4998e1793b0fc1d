/*
 * Draws a settings group as a form, with its title, hint, an accordion of sections and the buttons
 * that save or cancel. The values live in the shared settings state, so the page and its sections
 * meet only through that state and the group's id. A caller may swap the component that draws a
 * section and add header buttons. A skeleton of similar shape can stand in while there is no group
 * to draw.
 */
import { Accordion, Button, Field, FieldGroup, InputBox, Paragraph, Skeleton } from '@parlonet/quenra'
import { Key } from '@solid-primitives/keyed'
import { type Component, createMemo, Index, type JSX, Show } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { hasText, t } from '../../foundation/language/texts'
import { oneAtATime } from '../../platform/requests'
import { Page, PageContent } from '../../shell/pages/Page'
import { labelOf } from './labels'
import { Section, type SectionProps } from './Section'
import { settingsState } from './settingsState'

interface Props {
  groupId: string
  /**
   * Stands last in the header, after the save button.
   */
  headerButtons?: JSX.Element
  /** Draws each section in place of the plain one. */
  section?: Component<SectionProps>
}

/**
 * Sections are keyed by name, so when the state returns new objects under the same names, the
 * drawn sections stay: an open one remains open and a focused field keeps its focus. Names must
 * therefore be unique within a group.
 */
export const GroupPage = (props: Props) => {
  const state = settingsState()
  const group = () => state.group(props.groupId)
  // The list and the `solo` flag of each section read this. With one section `solo` is true and
  // nothing can be folded; with two or more it is false.
  const sections = createMemo(() => state.sections(props.groupId))
  const changed = () => state.isGroupChanged(props.groupId)
  // Also tells the save button to stay off while a save is running.
  const saving = oneAtATime(() => state.save(props.groupId))
  const description = () => group()?.i18nDescription ?? ''

  return (
    <form
      class="settings-page"
      novalidate
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and leave the page.
        event.preventDefault()
        saving.run()
      }}
    >
      <Page
        title={labelOf(group()?.i18nLabel || props.groupId)}
        actions={
          <>
            <Show when={changed()}>
              <Button danger primary onClick={() => state.cancel(props.groupId)}>
                {t('Cancel')}
              </Button>
            </Show>
            <Button primary type="submit" className="save" disabled={!changed() || saving.running()}>
              {t('Save_changes')}
            </Button>
            {props.headerButtons}
          </>
        }
      >
        <PageContent>
          <div class="settings-page__column">
            <Show when={hasText(description())}>
              <Paragraph textColor="hint">{t(description())}</Paragraph>
            </Show>
            <Accordion className="page-settings">
              <Key each={sections()} by="name">
                {(section) => (
                  <Dynamic
                    component={props.section ?? Section}
                    groupId={props.groupId}
                    name={section().name}
                    settings={section().settings}
                    solo={sections().length === 1}
                  />
                )}
              </Key>
            </Accordion>
          </div>
        </PageContent>
      </Page>
    </form>
  )
}

/**
 * The ten zeros only give Index something to count, and it goes by position, so equal values do no
 * harm. The status role and its label tell a screen reader what the grey bars mean.
 */
export const GroupPageSkeleton = () => (
  <Page
    title={t('Settings')}
    actions={
      <Button primary disabled>
        {t('Save_changes')}
      </Button>
    }
  >
    <PageContent>
      <div class="settings-page__column" role="status" aria-label={t('Loading...')}>
        <FieldGroup>
          <Index each={Array(10).fill(0)}>
            {() => (
              <Field>
                <Skeleton width="25%" />
                <Field.Row>
                  <InputBox.Skeleton />
                </Field.Row>
              </Field>
            )}
          </Index>
        </FieldGroup>
      </div>
    </PageContent>
  </Page>
)
