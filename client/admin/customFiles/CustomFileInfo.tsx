import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { Panel, PanelBody, PanelFooter } from '../../shell/widgets/Panel'
import { DeleteButton, EditButton } from '../../shell/widgets/RecordButtons'
import { CustomFileForm } from './CustomFileForm'
import type { CustomFile, PanelData } from './kind'

export const CustomFileInfo = template('customFileInfo', {
  setup: (data: PanelData) => {
    const edited = new ReactiveVar<string | undefined>(undefined)
    return {
      editing: () => edited.get() === data.record?._id,
      edit: () => edited.set(data.record?._id),
      remove: ({ _id }: CustomFile) => {
        const { kind, tabBar, onSuccess } = data
        confirmDeletion({
          warning: t(kind.texts.deleteWarning),
          done: t(kind.texts.deleted),
          async remove() {
            await kind.remove(_id)
            onSuccess()
            tabBar.close()
          },
        })
      },
    }
  },
  view: (info, data) => (
    <Show when={data.record} fallback={<p class="pn-empty">{t('Choose_a_row_of_the_list')}</p>}>
      {(record) => (
        <Show when={!info.editing()} fallback={<CustomFileForm {...data} />}>
          <Panel>
            <PanelBody class="custom-file">
              <data.kind.Preview {...record()} />
              <h3 class="pn-line" title={record().name}>
                {record().name}
              </h3>
              <Show when={record().aliases?.join(',')}>
                {(aliases) => (
                  <p class="custom-file__aliases pn-line" title={aliases()}>
                    {aliases()}
                  </p>
                )}
              </Show>
            </PanelBody>
            <PanelFooter>
              <EditButton onClick={info.edit} />
              <DeleteButton onClick={() => info.remove(record())} />
            </PanelFooter>
          </Panel>
        </Show>
      )}
    </Show>
  ),
})
