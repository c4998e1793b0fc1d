/*
 * Draws the dialog for making a public channel or a private group and holds its state: a draft
 * kept by the form, a fault of the name, and a check of that name at the server. Input whose
 * change touches other state goes through setName or setSwitch; the rest is written straight to
 * the form. Saving hands the draft to createRoom and keeps the answer in `created`, from which
 * onSaved tells the opener and then opens the room. A refusal goes through explain, to the name
 * field or to a toast.
 */
import { For, Show } from 'solid-js'
import { roomTypes } from '../../foundation/chat/roomTypes'
import { callbacks } from '../../foundation/hooks'
import { t } from '../../foundation/language/texts'
import { settings } from '../../foundation/settings'
import { hasPermission } from '../../foundation/users/permissions'
import { escapeHTML } from '../../platform/markup'
import { ReactiveVar, session } from '../../platform/reactivity'
import { type RealtimeError, realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { Include, type Instance, template, whenDrawn } from '../../platform/templates'
import { handleError } from '../../shell/errors'
import { AvatarChooser } from '../../shell/forms/AvatarChooser'
import { createForm } from '../../shell/forms/createForm'
import { Form } from '../../shell/forms/Form'
import { FormButtons } from '../../shell/forms/FormButtons'
import { Select } from '../../shell/forms/Select'
import { SwitchField } from '../../shell/forms/SwitchField'
import { TextField } from '../../shell/forms/TextField'
import { goToRoom } from '../../shell/goToRoom'
import { toast } from '../../shell/overlays/toasts'
import { cleanName, isValidRoomName } from '../../shell/widgets/cleanName'
import { InviteeField } from '../../shell/widgets/InviteeField'
import { RequirementEditor } from '../../sign-in/tokenpass/RequirementEditor'
import type { CreatedRoom } from '../names'
import './createChannel.css'
import { createRoom, type Draft, mayEncrypt, needsTokens, ownOrganizations } from './creation'

/**
 * A user who holds create-p starts with a private room, others with a public one. The session's
 * current organization is preselected if it is among the user's own; otherwise the id is '', which
 * stands for no organization.
 */
const newDraft = (): Draft => ({
  name: '',
  isPrivate: hasPermission('create-p'),
  readOnly: false,
  broadcast: false,
  encrypted: false,
  members: [],
  organizationId: ownOrganizations().find(({ id }) => id === session.get('vylo.currentOrganization')?.id)?.id ?? '',
  avatar: { service: 'initials', blob: '' },
  tokensRequired: false,
  tokenpass: { require: 'all', tokens: [] },
})

/**
 * A config for the identifier must exist, or reading `order` throws. The view compares strictly,
 * below 'c' and above 'd', so a type whose order lies from that of 'c' to that of 'd' has its
 * section drawn in neither place.
 */
const orderOf = (identifier: string) => roomTypes.getConfig(identifier)!.order

/** The sections that other types of room add to the dialog. */
const CreationTemplates = (props: { where: (order: number) => boolean }) => (
  <For each={roomTypes.all().filter(({ creationTemplate, order }) => creationTemplate && props.where(order))}>
    {(type) => (
      <div>
        <Include name={type.creationTemplate} />
      </div>
    )}
  </For>
)

const CreateChannel = template('createChannel', {
  setup: (data: { onCreate?: (room: CreatedRoom) => void }, instance: Instance) => {
    // undefined means that no fault is known, not that the name is free: it also holds while the
    // check is under way or after it has failed.
    const nameFault = new ReactiveVar<'taken' | 'invalid' | undefined>(undefined)
    const nameCheck = latest((name: string) => realtime.call('roomNameExists', name), 1000)
    const first = newDraft()
    // Set by save just before it returns true and read in onSaved, so it has no value until a room
    // has been made.
    let created: CreatedRoom & { t: string }

    // The user may have typed on while the request was under way, so a fault is put on the field
    // only if the refused name still stands there. If 'news' was sent and the field now holds
    // 'news2', a duplicate is told by the reason in a toast, or by handleError if there is none.
    const explain = (failure: RealtimeError, name: string) => {
      const isCurrent = name === form.values().name
      if (failure.error === 'error-invalid-name' && isCurrent) nameFault.set('invalid')
      else if (failure.error === 'error-duplicate-channel-name' && isCurrent) nameFault.set('taken')
      else if (failure.error === 'error-invalid-room-name') {
        toast.error(t('error-invalid-room-name', { room_name: escapeHTML(name) }))
      } else if (failure.reason) toast.error(escapeHTML(failure.reason))
      else handleError(failure)
    }

    const form = createForm({
      load: () => first,
      async save(draft): Promise<boolean> {
        // Its late answer would be about the room that is being made.
        nameCheck.drop()
        try {
          // Both values come from the server's answer rather than the draft, so the hook, the
          // opener and the route get the room's name as the server returned it.
          const { rid, name } = await createRoom(draft)
          created = { rid, name, t: draft.isPrivate ? 'p' : 'c' }
          if (!draft.isPrivate) callbacks.run('aftercreateCombined', { _id: rid, name })
          return true
        } catch (error) {
          // A failure ends here as false instead of a rejection, which leaves `created` untouched
          // and the draft in place for another try.
          explain(error as RealtimeError, draft.name)
          return false
        }
      },
      onSaved() {
        data.onCreate?.(created)
        goToRoom(created.t, created)
      },
    })
    const draft = form.values

    whenDrawn(() => instance.element?.querySelector<HTMLElement>('[name=users]')?.focus())

    return {
      form,
      draft,
      nameError: () => {
        if (nameFault.get() === 'taken') return t('Channel_already_exist_static')
        return nameFault.get() === 'invalid' ? t('Name_not_allowed') : undefined
      },
      /** A free name needn't be known as such: the server refuses any other. */
      mayCreate: () =>
        draft().name !== '' && !nameFault.get() && !(needsTokens(draft()) && draft().tokenpass.tokens.length === 0),

      // An unchanged name returns at once, since going on would clear a 'taken' that still holds.
      // Otherwise the earlier check is dropped before a new one starts, so that its answer isn't
      // put on the new name. An empty name gets no fault and isn't checked; mayCreate holds the
      // button back for it instead.
      async setName(name: string) {
        if (name === draft().name) return
        form.set('name', name)
        nameCheck.drop()
        const isValid = !name || isValidRoomName(name)
        nameFault.set(isValid ? undefined : 'invalid')
        // A failed check is logged and gives undefined, so the name counts as not taken and the
        // server decides when the room is saved.
        if (name && isValid && (await nameCheck.run(name).catch(console.warn))) nameFault.set('taken')
      },

      // The switch is set first because the two tests after it read the new draft. Turning
      // broadcast on in an encrypted private room makes it read-only and clears encryption;
      // turning it off again restores neither, but frees both switches for the user.
      setSwitch(name: 'isPrivate' | 'broadcast', on: boolean) {
        form.set(name, on)
        if (draft().broadcast) form.set('readOnly', true)
        if (!mayEncrypt(draft())) form.set('encrypted', false)
      },
    }
  },

  // Hidden and disabled fields keep their values: a draft made public may still hold an
  // organization and tokens, which needsTokens and createRoom then pass over. That way they are
  // there again if the user switches back to private.
  view: ({ form, draft, ...dialog }) => (
    <div class="create-channel">
      <CreationTemplates where={(order) => order < orderOf('c')} />
      <p class="pn-note">{t('FORUMS_ARE_WHERE_YOUR_TEAM_COMMUNICATE')}</p>
      <Form form={form}>
        <SwitchField
          label={t(draft().isPrivate ? 'PRIVATE_FORUM' : 'PUBLIC_FORUM')}
          description={t(
            draft().isPrivate ? 'JUST_INVITED_PEOPLE_CAN_ACCESS_THIS_FORUM' : 'EVERYONE_CAN_ACCESS_THIS_FORUM',
          )}
          disabled={!hasPermission(['create-c', 'create-p'])}
          value={draft().isPrivate}
          onChange={(on) => dialog.setSwitch('isPrivate', on)}
        />
        <SwitchField
          label={t('Read_only')}
          description={t(
            draft().readOnly
              ? 'Only_authorized_users_can_write_new_messages'
              : 'ALL_USERS_IN_THE_FORUM_CAN_WRITE_NEW_MESSAGES',
          )}
          disabled={draft().broadcast}
          {...form.field('readOnly')}
        />
        <Show when={settings.get('E2E_Enable')}>
          <SwitchField
            label={t('Encrypted')}
            description={t('Encrypted_channel_Description')}
            disabled={!mayEncrypt(draft())}
            {...form.field('encrypted')}
          />
        </Show>
        <SwitchField
          label={t('BROADCAST')}
          description={t('Broadcast_channel_Description')}
          value={draft().broadcast}
          onChange={(on) => dialog.setSwitch('broadcast', on)}
        />
        <TextField
          verbatim
          name="name"
          label={t('Name')}
          icon={draft().isPrivate ? 'lock' : 'hashtag'}
          placeholder={t('FORUM_NAME_PLACEHOLDER')}
          autocomplete="off"
          filter={cleanName}
          value={draft().name}
          error={dialog.nameError()}
          onChange={dialog.setName}
        />
        <InviteeField chosen={draft().members} onChange={(members) => form.set('members', members)} />
        <Show when={draft().isPrivate}>
          <Select
            label={t('ORGANIZATION')}
            options={[
              { value: '', label: t('NO_ORGANIZATION') },
              ...ownOrganizations().map(({ id, name, abbreviation }) => ({ value: id, label: abbreviation || name })),
            ]}
            {...form.field('organizationId')}
          />
        </Show>
        <AvatarChooser
          label={t('Avatar')}
          uploadLabel={t('Upload_avatar')}
          username={draft().name || 'a'}
          {...form.field('avatar')}
        />
        <Show when={settings.get('API_Tokenpass_URL')}>
          <SwitchField
            label={t('Token_Controlled_Access')}
            disabled={!draft().isPrivate}
            {...form.field('tokensRequired')}
          />
        </Show>
        <Show when={needsTokens(draft())}>
          <fieldset class="create-channel__tokens">
            <legend class="pn-input__label">{t('Tokenpass')}</legend>
            <RequirementEditor {...form.field('tokenpass')} />
            <Show when={draft().tokenpass.tokens.length === 0}>
              <p class="pn-input__error">{t('Add_at_least_one_token')}</p>
            </Show>
          </fieldset>
        </Show>
      </Form>
      <FormButtons form={form} text={t('Create')} disabled={!dialog.mayCreate()} />
      <CreationTemplates where={(order) => order > orderOf('d')} />
    </div>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    createChannel: typeof CreateChannel
  }
}
