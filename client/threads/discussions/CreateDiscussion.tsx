/*
 * Shows the dialog that creates a discussion and then takes the user to the new room. Setup works
 * out the starting values from the room, the message and a hook, and from then on the form holds
 * them. A submit runs save, which calls the server and keeps the created room and the sent text
 * for onSaved. The view shows the parent as a disabled field when it was found from the room, and
 * as a search otherwise.
 */
import { Show } from 'solid-js'
import { type RoomData, roomTypes } from '../../foundation/chat/roomTypes'
import { ChatRoom, ChatSubscription, ownUser } from '../../foundation/data/collections'
import type { MessageRecord, RoomRecord, UserRef } from '../../foundation/data/records'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { accounts } from '../../platform/accounts'
import { escapeRegExp } from '../../platform/escapeRegExp'
import { escapeHTML } from '../../platform/markup'
import { realtime } from '../../platform/realtime'
import { template } from '../../platform/templates'
import { composerFor } from '../../rooms/composer/composers'
import { isConfidential } from '../../rooms/confidential'
import { quoteLink } from '../../rooms/permaLink'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { TextArea } from '../../shell/forms/TextArea'
import { TextField } from '../../shell/forms/TextField'
import { goToRoom } from '../../shell/goToRoom'
import { toast } from '../../shell/overlays/toasts'
import { AutoComplete } from '../../shell/widgets/AutoComplete'
import { Notice } from '../../shell/widgets/Notice'
import { UserPicker } from '../../shell/widgets/UserPicker'

interface CreateDiscussionData {
  /** The room from which the parent is taken. Without one the user searches for it. */
  rid?: string
  /** The message that the discussion starts from. */
  message?: MessageRecord
  /**
   * Called with the new room once its draft is set, just before the app goes there.
   */
  onCreate?(room: RoomRecord): void
}

const subscriptionTo = (rid: string | undefined) => (rid ? ChatSubscription.findOne({ rid }) : undefined)

/** A discussion that is started inside another one gets the same parent. */
const parentFor = (rid: string | undefined) => {
  // Goes up one step at most: in a discussion whose prid is "lunch" the result is the subscription
  // to "lunch". It is undefined without a rid, or when the user has no subscription to the room
  // looked for, and the dialog then offers the search.
  const subscription = subscriptionTo(rid)
  return subscription?.prid ? subscriptionTo(subscription.prid) : subscription
}

const nameOf = (room: RoomData | undefined) => (room && roomTypes.getRoomName(room.t ?? '', room)) ?? ''

/** The server invites the message's author by itself, except for a customer, who has no account. */
const authorOf = (message: MessageRecord | undefined) => {
  // The result is shown as fixed entries in the user picker. It is not put into the form's users,
  // which start empty.
  if (!message || message.u._id === accounts.userId()) return []
  return message.u._id === ChatRoom.findOne(message.rid)?.v?._id ? [] : [message.u]
}

/**
 * The typed text is matched literally, anywhere in the name and in either case: "LUN" finds
 * "lunch".
 */
const findRooms = (text: string) => ChatRoom.find({ fname: new RegExp(escapeRegExp(text), 'i') }).fetch()

export const CreateDiscussion = template('CreateDiscussion', {
  setup: ({ rid, message, onCreate }: CreateDiscussionData) => {
    const fixedParent = parentFor(rid)
    const preset = callbacks.run('openDiscussionCreationScreen')
    // A name from the hook wins over the room's own name, but prid still comes from the room. The
    // quote link is taken out before the cut, so it uses up none of the 140 characters.
    const initial = {
      prid: fixedParent?.rid ?? '',
      parentChannel: preset?.parentChannel || nameOf(fixedParent),
      // The name is not encrypted.
      discussionName: message && !message.cipherText ? message.msg.replace(quoteLink, '').slice(0, 140) : '',
      users: [] as UserRef[],
      reply: preset?.reply ?? '',
    }
    // Both are set by save and read by onSaved, which relies on save having run to its end.
    let created: RoomRecord
    let firstMessage: string

    const form = createForm({
      load: () => initial,
      async save({ prid, parentChannel, discussionName, users, reply }) {
        // isComplete looks only at the parent's name, so a hook that gives a name without a room
        // gets as far as here.
        if (!prid) {
          toast.error(t('Invalid_room_name', escapeHTML(`${parentChannel}...`)))
          return false
        }
        const usernames = users.map(({ username }) => username!)
        // Kept before the wait, because the user can go on typing while the call runs.
        firstMessage = reply
        const discussion = { prid, pmid: message?._id, t_name: discussionName, reply, users: usernames }
        // If the call rejects, the hook below doesn't run, so it hears only of rooms that were
        // created.
        created = await realtime.call('createDiscussion', discussion)
        callbacks.run('afterDiscussion', ownUser(), created)
      },
      onSaved() {
        // What was added to it meanwhile is the draft of the next one.
        composerFor(created._id).set(form.values().reply.replace(firstMessage, '').trim())
        onCreate?.(created)
        goToRoom(created.t, created)
      },
    })

    return {
      form,
      hasFixedParent: fixedParent !== undefined,
      // The room in which the dialog was opened counts, even when that is a discussion and the
      // parent is another room. Without one, the answer follows the room chosen in the search.
      leavesEncryption: () => isConfidential(rid ?? form.values().prid),
      parents: () => ChatRoom.find(form.values().prid, { fields: { fname: 1 } }).fetch(),
      parentNote() {
        const { parentChannel } = form.values()
        return parentChannel && `${t('Discussion_target_channel_prefix')} "${parentChannel}"`
      },
      // Sets both fields together, so the shown name and the room's id can't drift apart. Without
      // a room the name is emptied too, which disables the Create button.
      setParent(room?: RoomRecord) {
        form.set('prid', room?._id ?? '')
        form.set('parentChannel', nameOf(room))
      },
      author: authorOf(message),
      // The trim is for this check only: a name of nothing but spaces is not enough, while " Soup
      // " is sent as typed.
      isComplete: () => Boolean(form.values().parentChannel && form.values().discussionName.trim()),
    }
  },
  view: ({ form, ...dialog }) => (
    <Form form={form}>
      <p class="pn-note">{t('Discussion_description')}</p>
      <Show when={dialog.leavesEncryption()}>
        <Notice>{t('Discussion_not_encrypted')}</Notice>
      </Show>
      <Show
        when={!dialog.hasFixedParent}
        fallback={<TextField label={t('Discussion_target_channel')} value={form.values().parentChannel} disabled />}
      >
        <AutoComplete
          name="parentChannel"
          label={t('Discussion_target_channel')}
          placeholder={form.values().prid ? undefined : t('Discussion_target_channel_description')}
          description={dialog.parentNote()}
          find={findRooms}
          field="fname"
          template_item="popupList_item_channel"
          noMatchTemplate="roomSearchEmpty"
          chosen={dialog.parents()}
          onSelect={dialog.setParent}
          onRemove={() => dialog.setParent()}
          autofocus
        />
      </Show>
      <TextField
        label={t('Discussion_name')}
        icon="discussion"
        placeholder={t('New_discussion_name')}
        autocomplete="off"
        autofocus={dialog.hasFixedParent}
        {...form.field('discussionName')}
      />
      <UserPicker
        multiple
        name="users"
        label={t('Invite_Users')}
        icon="at"
        placeholder={t('Username_Placeholder')}
        exceptions={[ownUser()?.username ?? '']}
        fixed={dialog.author}
        chosen={form.values().users}
        onChange={(users) => form.set('users', users)}
      />
      <TextArea
        label={t('Discussion_first_message_title')}
        placeholder={t('New_discussion_first_message')}
        rows={5}
        {...form.field('reply')}
      />
      <FormButtons form={form} text={t('Create')} disabled={!dialog.isComplete()} />
    </Form>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    CreateDiscussion: typeof CreateDiscussion
  }
}
