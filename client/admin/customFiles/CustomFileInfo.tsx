/*
 * Shows the chosen sound or emoji in the side panel, with its preview and aliases, and offers to
 * edit or delete it. The record comes from the page's data, so a reloaded list changes what is
 * shown; without a record there is only a hint to choose a row.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { confirmDeletion } from '../../shell/overlays/confirmDeletion'
import { RecordInfo } from '../lists/RecordInfo'
import { CustomFileForm } from './CustomFileForm'
import type { CustomFile, PanelData } from './kind'

const remove = ({ _id, name }: CustomFile, { kind, tabBar, reload }: PanelData) =>
  confirmDeletion({
    name,
    warning: t(kind.texts.deleteWarning),
    done: t(kind.texts.deleted),
    // The list is reloaded only after the removal has resolved. If it rejects, the panel stays
    // open on the record.
    async remove() {
      await kind.remove(_id)
      reload()
      tabBar.close()
    },
  })

export const CustomFileInfo = template('customFileInfo', {
  view: (_, data: PanelData) => (
    <Show when={data.record} fallback={<p class="pn-empty">{t('Choose_a_row_of_the_list')}</p>}>
      {(record) => (
        <RecordInfo
          id={record()._id}
          class="custom-file"
          form={<CustomFileForm {...data} />}
          onDelete={() => remove(record(), data)}
        >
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
        </RecordInfo>
      )}
    </Show>
  ),
})
