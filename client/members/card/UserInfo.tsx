/*
 * Shows the card of one user in a side panel and swaps it for the edit form while the user is
 * edited. A change of `_id` or `username` runs `load`, which empties the card first; `refresh`
 * fetches the same user again behind the card that is shown. Both go through one `request` and
 * write to `user`, and the view picks its content from `error`, `editing` and `user`. The actions
 * and the edit form report back through callbacks, which update this state or pass the news on to
 * whoever opened the card.
 */
import { Match, Switch } from 'solid-js'
import type { UserRecord } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { autorun, computed, nonreactive, ReactiveVar } from '../../platform/reactivity'
import { realtime } from '../../platform/realtime'
import { latest } from '../../platform/requests'
import { Include, template } from '../../platform/templates'
import { borrowFocus } from '../../shell/overlays/focus'
import { takeFocus } from '../../shell/overlays/keptKeys'
import type { ParlonetTabBar } from '../../shell/TabBar'
import { LoadFailed } from '../../shell/widgets/LoadFailed'
import { Loading } from '../../shell/widgets/Loading'
import { Panel, PanelBody } from '../../shell/widgets/Panel'
import { PanelHeader } from '../../shell/widgets/PanelHeader'
import type { UserFields } from '../names'
import { getActions } from '../userActions'
import './card.css'
import { Details } from './Details'
import { Profile } from './Profile'
import { fetchUser } from './userDetails'

interface Shown {
  /** Of the user; without it, `username` counts. */
  _id?: string
  username?: string
  tabBar?: ParlonetTabBar
  /** The room beside which the card is shown. */
  rid?: string
  /** Offers the actions that concern the room. */
  showAll?: boolean
  hideAdminControls?: boolean
  showBackButton?: boolean
  /** Leaves the card for the view that it covers. */
  clear?: () => void
  /** Runs after the user was changed or deleted. */
  onChange?: () => void
  onDeleted?: (userId: string) => void
}

/** The card of one user. */
export const UserInfo = template('userInfo', {
  setup: (data: Shown, instance) => {
    const user = new ReactiveVar<UserRecord | undefined>(undefined)
    const error = new ReactiveVar<unknown>(undefined)
    const editing = new ReactiveVar(false)
    // Shared by `load` and `refresh`, so that a late answer for one user can't replace the card of
    // the next.
    const request = latest(fetchUser)
    const load = (query: Parameters<typeof fetchUser>[0]) => {
      user.set(undefined)
      error.set(undefined)
      editing.set(false)
      // With neither id nor name nothing is asked for, and the card stays in its loading state.
      if (!query.userId && !query.username) return request.drop()
      request.run(query).then(
        (loaded) => user.set(loaded),
        (reason) => error.set(reason),
      )
    }
    const userId = computed(() => data._id)
    // The id wins: with both given, only `userId` is sent, and a new username alone doesn't load
    // the card again.
    const username = computed(() => (userId() ? undefined : data.username))
    const query = () => ({ userId: userId(), username: username() })
    autorun(() => {
      const wanted = query()
      // Only `query()` is to count as a dependency, not what `load` reads on its way.
      nonreactive(() => load(wanted))
    })
    // Unlike `load`, this leaves the record in place while it waits, and also if the request
    // fails.
    const refresh = () =>
      request.run(query()).then(
        (loaded) => user.set(loaded),
        () => {},
      )
    autorun(() => {
      realtime.unseenChanges.depend()
      // A refresh during the editing would change the record under the form. Both variables are
      // read untracked, so a change of them alone fetches nothing.
      nonreactive(() => user.get() && !editing.get() && refresh())
    })
    borrowFocus(
      () => instance.element,
      () => takeFocus(instance.element?.querySelector<HTMLElement>('.contextual-bar__back')),
    )

    const close = () => data.tabBar?.close()
    const actionsFor = (shown: UserRecord) => {
      // By the time the server has answered, the card may show somebody else.
      const isStillShown = () => user.get()?._id === shown._id
      return getActions({
        user: shown,
        rid: data.rid,
        directActions: data.showAll,
        hideAdminControls: data.hideAdminControls,
        onEdit: () => editing.set(true),
        onRemoved: () => isStillShown() && data.clear?.(),
        onChanged(fields) {
          // The changed fields are merged into the shown record without asking the server again.
          // `onChange` below runs even if the card has moved on, since the change concerns others
          // too.
          if (isStillShown()) user.set({ ...user.get()!, ...fields })
          data.onChange?.()
        },
        onDeleted() {
          data.onChange?.()
          if (isStillShown()) close()
          data.onDeleted?.(shown._id)
        },
      })
    }

    return {
      user: () => user.get(),
      error: () => error.get(),
      isEditing: () => editing.get(),
      actionsFor,
      close,
      retry: () => load(query()),
      // After saving, `saved` carries the id, and `load` empties the card until the new record is
      // there. After Cancel nothing is passed, and `refresh` catches up with changes that were
      // skipped during the editing.
      back(saved?: UserFields) {
        editing.set(false)
        if (saved?._id) load({ userId: saved._id })
        else refresh()
      },
    }
  },
  // The first match wins: an error hides the form and the user, the form hides the user, and
  // without any of them the loading state shows.
  view: (card, data) => (
    <Panel class="pn-user-info">
      <PanelHeader
        icon="user"
        title={t('User_Info')}
        backLabel={t('View_All')}
        onBack={data.showBackButton ? data.clear : undefined}
        onClose={card.close}
      />
      <Switch fallback={<Loading />}>
        <Match when={card.error()}>
          <LoadFailed error={card.error()} onRetry={card.retry} />
        </Match>
        <Match when={card.isEditing()}>
          <Include
            name="userEdit"
            data={{ user: card.user(), back: card.back, tabBar: data.tabBar, onChange: data.onChange }}
          />
        </Match>
        <Match when={card.user()}>
          {(user) => (
            <PanelBody>
              <Profile user={user()} actions={card.actionsFor(user())} />
              <Details user={user()} rid={data.rid} />
            </PanelBody>
          )}
        </Match>
      </Switch>
    </Panel>
  ),
})

/**
 * Adds the card to the shared `Templates` type under the name that `template` was given above.
 */
declare module '../../platform/templates' {
  interface Templates {
    userInfo: typeof UserInfo
  }
}
