import { type JSX, Show } from 'solid-js'
import { ReactiveVar } from '../../platform/reactivity'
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
  const edited = new ReactiveVar<string | undefined>(undefined)
  return (
    <Show when={edited.get() !== props.id} fallback={props.form}>
      <Panel>
        <PanelBody class={props.class}>{props.children}</PanelBody>
        <PanelFooter>
          <EditButton onClick={() => edited.set(props.id)} />
          <DeleteButton onClick={props.onDelete} />
        </PanelFooter>
      </Panel>
    </Show>
  )
}
