/*
 * Explains why a requested room can't be shown. The view takes title and message from the
 * session's `roomNotFound`, which must be set before the template is drawn.
 */
import { ownUser } from '../../foundation/data/collections'
import { t } from '../../foundation/language/texts'
import { escapeHTML, Markup } from '../../platform/markup'
import { session } from '../../platform/reactivity'
import { template } from '../../platform/templates'
import { SignInButton } from '../login/SignInButton'
import { Icon } from '../look/Icon'
import { PageHeader } from './PageHeader'

export interface MissingRoom {
  /** The letter of a room type. */
  type: string
  name: string
  error?: { error?: string; reason?: string }
}

const texts = new Map([
  ['c', 'No_channel_with_name_%s_was_found'],
  ['p', 'No_group_with_name_%s_was_found'],
  ['d', 'No_user_with_username_%s_was_found'],
])

/**
 * Returns HTML, so what comes from outside is escaped here: the name and the server's reason. For
 * a direct room, a specific reason from the server goes first, then the case of the user's own
 * name.
 */
const explain = ({ type, name, error }: MissingRoom) => {
  if (type === 'd') {
    // The error "error-invalid-user" falls through to the usual text that no such user was found,
    // which also names the user.
    if (error?.error && error.reason && error.error !== 'error-invalid-user') return escapeHTML(t(error.reason))
    if (name === ownUser()?.username) return t('Cannot_open_conversation_with_yourself')
  }
  // A type without a text gives undefined, and the page then has only its title.
  return texts.has(type) ? t(texts.get(type)!, escapeHTML(name)) : undefined
}

/** The room that was requested is in the session's `roomNotFound`. */
const RoomNotFound = template('roomNotFound', {
  setup: () => {
    const missing = () => session.get('roomNotFound')!
    return {
      title: () => (missing().type === 'd' ? 'User_not_found' : 'Room_not_found'),
      message: () => explain(missing()),
    }
  },
  view: (page) => (
    <>
      <PageHeader sectionName={page.title()} />
      <div class="pn-empty">
        <Icon name="warning" />
        <Markup html={page.message()} />
        <SignInButton />
      </div>
    </>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    roomNotFound: typeof RoomNotFound
  }
}
