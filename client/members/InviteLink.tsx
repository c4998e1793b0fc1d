/*
 * Shows a room's invite link and lets the user replace it with one that has other limits. Opening
 * the panel requests a link straight away, and the answer lands in the invite variable, from which
 * the address and the validity text are derived. The limits variable doubles as the mode switch:
 * while it is set, the two selects replace the link and the main button generates; while it is
 * undefined, the same button opens the selects.
 */
import { Show } from 'solid-js'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { APIClient } from '../foundation/network/rest'
import { ReactiveVar } from '../platform/reactivity'
import { latest } from '../platform/requests'
import { template } from '../platform/templates'
import { CopyField } from '../shell/forms/CopyField'
import { Select } from '../shell/forms/Select'
import { toast } from '../shell/overlays/toasts'
import { Panel, PanelBody, PanelFooter } from '../shell/widgets/Panel'

export interface Invite {
  url: string
  expires?: string
  maxUses?: number
  uses?: number
}

/** Zero stands for no limit. */
interface Limits {
  days: number
  maxUses: number
}

/**
 * Chooses one of four texts by whether there is a date and a use limit. With maxUses 10 and uses 3
 * the text says 7 uses are left; a missing uses counts as 0.
 */
const validityOf = ({ expires, maxUses, uses = 0 }: Invite) => {
  const date = expires && DateFormat.formatDateAndTime(new Date(expires))
  // Catches both a missing maxUses and 0, which each mean unlimited, so no count of uses left is
  // worked out for them.
  if (!maxUses)
    return t(date ? 'Your_invite_link_will_expire_on__date__' : 'Your_invite_link_will_never_expire', { date })
  const key = date
    ? 'Your_invite_link_will_expire_on__date__or_after__usesLeft__uses'
    : 'Your_invite_link_will_expire_after__usesLeft__uses'
  return t(key, { date, usesLeft: maxUses - uses })
}

/**
 * Puts the unlimited choice last, with the value 0 that Limits expects.
 */
const choices = (numbers: number[], unlimited: string) => [
  ...numbers.map((value) => ({ value, label: String(value) })),
  { value: 0, label: unlimited },
]

/** A link that invites people into the room. */
const InviteLink = template('createInviteLink', {
  setup: ({ rid }: { rid: string }) => {
    const invite = new ReactiveVar<Invite | undefined>(undefined)
    /** Set while the user chooses the limits of a new link. */
    const limits = new ReactiveVar<Limits | undefined>(undefined)
    // On opening, chosen is undefined and spreads to nothing, so only rid is sent. A failed
    // request becomes undefined, which generate() handles together with an answer that has no url.
    const request = latest((chosen?: Limits) =>
      APIClient.v1.post('findOrCreateInvite', { rid, ...chosen }).catch(() => undefined),
    )
    const generate = async (chosen?: Limits) => {
      const answer = await request.run(chosen)
      // Returns before either variable is touched, so after a failure the old link or the chosen
      // limits stay on screen for another try.
      if (!answer?.url) return toast.error(t('Failed_to_generate_invite_link'))
      invite.set(answer)
      limits.set(undefined)
    }
    generate()

    return {
      url: () => invite.get()?.url,
      validity: () => invite.get() && validityOf(invite.get()!),
      limits: () => limits.get(),
      // Merges one changed select into the rest. The assertion holds because the selects are shown
      // only while limits is set.
      limit: (change: Partial<Limits>) => limits.set({ ...limits.get()!, ...change }),
      isBusy: request.running,
      // An object is truthy even with both limits at 0, so unlimited choices still generate a
      // link. Editing begins at one day and unlimited uses.
      editOrGenerate: () => (limits.get() ? generate(limits.get()) : limits.set({ days: 1, maxUses: 0 })),
    }
  },
  view: (panel) => (
    <Panel>
      <PanelBody>
        <Show
          when={panel.limits()}
          fallback={<CopyField label={t('Invite_Link')} value={panel.url()} description={panel.validity()} />}
        >
          <Select
            id="expiration_days"
            name="expiration_days"
            label={t('Expiration_(Days)')}
            options={choices([1, 7, 15, 30], t('Never'))}
            value={panel.limits()?.days}
            onChange={(days) => panel.limit({ days })}
          />
          <Select
            id="max_uses"
            name="max_uses"
            label={t('Max_number_of_uses')}
            options={choices([1, 5, 10, 25, 50, 100], t('No Limit'))}
            value={panel.limits()?.maxUses}
            onChange={(maxUses) => panel.limit({ maxUses })}
          />
        </Show>
      </PanelBody>
      <PanelFooter>
        <button type="button" class="pn-button js-close">
          {t('Close')}
        </button>
        <button
          type="button"
          class="pn-button pn-button--primary"
          disabled={panel.isBusy()}
          onClick={panel.editOrGenerate}
        >
          {t(panel.limits() ? 'Generate_New_Link' : 'Edit_Invite')}
        </button>
      </PanelFooter>
    </Panel>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    createInviteLink: typeof InviteLink
  }
}
