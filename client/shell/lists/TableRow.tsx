import type { JSX } from 'solid-js'
import './table.css'

/** With `onChoose`, it handles clicks and Enter, except on a control inside it. */
export const TableRow = (props: { onChoose?: () => void; chosen?: boolean; children: JSX.Element }) => {
  const choose = ({ target }: Event) => {
    if (!(target as Element).closest('a, button, input, label, select')) props.onChoose?.()
  }
  return (
    <tr
      aria-current={props.chosen || undefined}
      tabIndex={props.onChoose && 0}
      onClick={choose}
      onKeyDown={(event) => event.key === 'Enter' && choose(event)}
    >
      {props.children}
    </tr>
  )
}
