import { type JSX, Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { isDrawing } from '../../platform/drawings'
import { ReactiveVar } from '../../platform/reactivity'
import { Icon } from '../../shell/look/Icon'
import './attachments.css'

interface Props {
  address: string | undefined
  type?: string
  /** Whether it waits for a click even if it is no drawing. */
  waits?: boolean
  class?: string
  style?: JSX.CSSProperties
  label?: string
  /** The picture, with what belongs to it alone. */
  children: JSX.Element
}

/** Keeps a picture that others have chosen from loading until the user asks for it. */
export const SentPicture = (props: Props) => {
  const isWanted = new ReactiveVar(false)
  return (
    <Show
      when={isWanted.get() || !(props.waits || isDrawing(props.address, props.type))}
      fallback={
        <button
          type="button"
          class={`image-to-download ${props.class ?? ''}`}
          style={props.style}
          onClick={() => isWanted.set(true)}
        >
          <span>
            <Icon name="picture" />
            {props.label ?? t('Click_to_load')}
          </span>
        </button>
      }
    >
      {props.children}
    </Show>
  )
}
