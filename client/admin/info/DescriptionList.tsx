/*
 * Draws entries as a table of labels and values. While loading, a skeleton stands in for each
 * value that is not marked as direct. `Index` keeps rows by position, so new entries update the
 * cells in place.
 */
import { Skeleton } from '@parlonet/quenra'
import { Index, Show } from 'solid-js'
import type { Entry } from './entries'

export const DescriptionList = (props: { entries: Entry[]; isLoading?: boolean; 'data-qa'?: string }) => (
  <table class="statistics-table" data-qa={props['data-qa']}>
    <tbody>
      <Index each={props.entries}>
        {(entry) => (
          <tr class="admin-table-row">
            <th scope="row">{entry()[0]}</th>
            <td>
              <Show when={!props.isLoading || entry()[2]} fallback={<Skeleton width="50%" />}>
                <bdi>{entry()[1]}</bdi>
              </Show>
            </td>
          </tr>
        )}
      </Index>
    </tbody>
  </table>
)
