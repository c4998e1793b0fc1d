import { type JSX, Show } from 'solid-js'
import { autorun, computed, ReactiveVar } from '../../platform/reactivity'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { DeleteButton, EditButton } from '../../shell/widgets/RecordButtons'

interface Props {
  /** The record's id. Choosing another row ends the editing. */
  id: string
  class?: string
  /** Takes the panel's place after a click on Edit. */
  form: JSX.Element
  onDelete: () => void
  children: JSX.Element
}

/** The panel of a list's chosen row, with Edit and Delete. */
export const RecordInfo = (props: Props) => {
  const editing = new ReactiveVar(false)
  const id = computed(() => props.id)
  autorun(() => {
    id()
    editing.set(false)
  })
  return (
    <Show when={!editing.get()} fallback={props.form}>
      <Panel>
        <PanelBody class={props.class}>{props.children}</PanelBody>
        <PanelFooter>
          <EditButton onClick={() => editing.set(true)} />
          <DeleteButton onClick={props.onDelete} />
        </PanelFooter>
      </Panel>
    </Show>
  )
}
