/*
 * Shows what the server offers for a slash command while its arguments are typed, and runs the
 * command with the item chosen. Events on the box lead to look, which notes the call in typed and
 * loads previews unless they are already held. The view and the key handler both go by typed and
 * by the previews that belong to it. Choosing an item closes the list, takes the text out of the
 * box and hands execute to submit.
 */
import { createUniqueId, Match, onCleanup, Show, Switch } from 'solid-js'
import type { CommandCall, PreviewItem, Previews } from '../../../foundation/chat/slashCommands'
import { ChatMessage } from '../../../foundation/data/collections'
import { t } from '../../../foundation/language/texts'
import { accounts } from '../../../platform/accounts'
import { isComposing } from '../../../platform/composing'
import { ReactiveVar } from '../../../platform/reactivity'
import { type RealtimeError, realtime } from '../../../platform/realtime'
import { latest } from '../../../platform/requests'
import { safePicture } from '../../../platform/safePicture'
import { template, whenDrawn } from '../../../platform/templates'
import { Loading } from '../../../shell/widgets/Loading'
import { PopupList } from '../../../shell/widgets/PopupList'
import type { ChatMessages } from '../ChatMessages'
import { MsgTyping } from '../MsgTyping'
import { findPlace, submit, takeOut } from '../send'
import './commandPreviews.css'
import { previewedCommand } from './commands'

const pause = 500
const nothingFound: Previews = { i18nTitle: 'No_results_found_for', items: [] }

/**
 * Compares by value, because look builds a new object each time. The msg part can be left out,
 * since room and thread stay the same for one popup.
 */
const isSame = (a?: CommandCall, b?: CommandCall) => a?.cmd === b?.cmd && a?.params === b?.params

/** Runs a command with the chosen item. If the answer is lost, the room tells whether the server has done it. */
const execute = async (call: CommandCall, item: PreviewItem) => {
  const { rid } = call.msg
  const own = { rid, 'u._id': accounts.userId() }
  // Noted before the call, because the room could receive the command's result before the answer
  // is lost, and the result would then pass for an old message.
  const before = new Set(ChatMessage.find(own, { reactive: false }).map(({ _id }) => _id))
  // A minute early, in case the clocks differ.
  const since = new Date(realtime.serverTime() - 60_000)
  try {
    await realtime.call('executeSlashCommandPreview', call, item)
  } catch (error) {
    // Any other error is the server's own answer and is passed on. Only a lost connection leaves
    // open whether the command ran.
    if ((error as RealtimeError).error !== 'connection-lost') throw error
    const missed = (await realtime.call('loadMissedMessages', rid, since)) || []
    // Only a new message of the user's own counts. If "a" was there before and the server returns
    // "a" and "b", both the user's, then "b" shows that the command ran and the error is dropped.
    if (!missed.some(({ _id, u }) => u._id === accounts.userId() && !before.has(_id))) throw error
  }
}

/** The server's previews for the command being typed. Choosing an item runs the command with it. */
const CommandPreviews = template('messagePopupSlashCommandPreview', {
  setup: ({ composer }: { composer: ChatMessages }) => {
    const { rid, tmid } = composer
    const input = composer.input!
    /** Set while the list is open. */
    const typed = new ReactiveVar<CommandCall | undefined>(undefined)
    // The last answer, together with the call it belongs to. It outlives close, so typing the same
    // call again shows it without a new request.
    const held = new ReactiveVar<{ call: CommandCall; previews: Previews } | undefined>(undefined)
    const selected = new ReactiveVar(0)
    const request = latest((call: CommandCall) => realtime.call('getSlashCommandPreviews', call), pause)

    // An answer counts only for the call that is typed now. With "cat" held and "cats" typed this
    // is undefined, and the view shows that it is loading.
    const previews = () => (isSame(held.get()?.call, typed.get()) ? held.get()?.previews : undefined)

    const close = () => {
      typed.set(undefined)
      request.drop()
    }

    const load = async (call: CommandCall) => {
      const answer = await request.run(call)
      // An answer without a list of items is held as an empty result, as otherwise the view would
      // go on loading.
      held.set({ call, previews: Array.isArray(answer?.items) ? answer : nothingFound })
      selected.set(0)
    }

    const look = () => {
      // Only the text before the caret counts: with the caret behind "cat" in "/gif cats", the
      // params are "cat".
      const command = previewedCommand(input.value.slice(0, input.selectionStart), rid)
      if (!command?.params) return close()
      const call = { ...command, msg: { rid, tmid } }
      // One keystroke can bring both an input and a keyup event, and the second must not start the
      // request again.
      if (isSame(call, typed.get()) && request.running()) return
      typed.set(call)
      if (previews()) request.drop()
      else load(call).catch(console.warn)
    }

    const choose = async (item: PreviewItem) => {
      // Read before close, which clears it.
      const call = typed.get()!
      MsgTyping.stop(rid)
      close()
      const written = takeOut(composer)
      await submit(composer, written, async () => {
        const place = await findPlace(composer, written.reply, written.mentionUser)
        // The answer is wrapped in an object, since an async function would otherwise wait for it.
        // This way submit gets it while the command is still running.
        return { answer: execute({ ...call, msg: { rid, tmid: place.tmid } }, item) }
      })
    }

    const press = (event: KeyboardEvent) => {
      if (!typed.get() || isComposing(event)) return
      const items = previews()?.items
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
      if (event.key === 'Escape') close()
      else if (!items || (!step && event.key !== 'Enter')) return
      else if (step) selected.set((selected.get() + step + items.length) % (items.length || 1))
      else if (items[selected.get()]) choose(items[selected.get()])
      event.preventDefault()
      event.stopImmediatePropagation()
    }

    const listening = new AbortController()
    onCleanup(() => listening.abort())
    // Capture phase, to run before the box's own key handlers.
    const options = { capture: true, signal: listening.signal }
    input.addEventListener('keydown', press, options)
    // Without this exception, releasing Escape would open the list again that pressing it has just
    // closed.
    input.addEventListener('keyup', ({ key }) => ['Escape', 'ArrowUp', 'ArrowDown'].includes(key) || look(), options)
    input.addEventListener('blur', close, options)
    for (const type of ['input', 'focus']) input.addEventListener(type, look, options)
    // If the box already has the focus, no focus event will come to start the first look.
    whenDrawn(() => input === document.activeElement && look())

    return {
      id: createUniqueId(),
      typed: () => typed.get(),
      previews,
      selected: () => selected.get(),
      select: (place: number) => selected.set(place),
      choose,
    }
  },
  view: (list) => (
    <Show when={list.typed()}>
      <div class="message-popup preview-items">
        <Show
          when={list.previews()}
          fallback={
            <>
              <h3 class="message-popup__title">{t('Loading...')}</h3>
              <Loading />
            </>
          }
        >
          {(previews) => (
            <>
              <h3 class="message-popup__title">
                {t(previews().i18nTitle ?? '')} <b>{list.typed()?.params}</b>
              </h3>
              <Show when={previews().items.length > 0}>
                <PopupList
                  id={list.id}
                  label={t('Preview')}
                  items={previews().items}
                  template_item={Item.templateName}
                  selected={list.selected()}
                  onPoint={list.select}
                  onClick={list.choose}
                />
              </Show>
            </>
          )}
        </Show>
      </div>
    </Show>
  ),
})

/**
 * An item of a type that isn't listed here draws nothing. The popup reads this constant only when
 * it is drawn, so it may be declared below it.
 */
const Item = template('slashCommandPreviewItem', {
  view: (_, { item: { type, value } }: { item: PreviewItem }) => (
    <Switch>
      <Match when={type === 'image'}>
        <img src={safePicture(value)} alt={value} />
      </Match>
      <Match when={type === 'audio'}>
        {/* biome-ignore lint/a11y/useMediaCaption: the server sends none */}
        <audio controls src={safePicture(value)}>
          Your browser does not support the audio element.
        </audio>
      </Match>
      <Match when={type === 'video'}>
        {/* biome-ignore lint/a11y/useMediaCaption: the server sends none */}
        <video controls class="inline-video" src={safePicture(value)}>
          Your browser does not support the video element.
        </video>
      </Match>
      <Match when={type === 'text'}>
        <h4>{value}</h4>
      </Match>
      <Match when={type === 'other'}>
        <code>{value}</code>
      </Match>
    </Switch>
  ),
})

declare module '../../../platform/templates' {
  interface Templates {
    messagePopupSlashCommandPreview: typeof CommandPreviews
  }
}
