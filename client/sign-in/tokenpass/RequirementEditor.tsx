/*
 * Edits a token requirement: a list of tokens with minimum balances, and whether all of them or
 * any one is needed. The editor keeps no copy of the requirement; each change goes to `onChange`
 * as a new object, and the parent must pass it back as `value` for it to show. `NewToken` holds
 * just the unfinished entry and hands it up once it is complete.
 */
import { For, Show } from 'solid-js'
import type { TokenpassRequirement } from '../../foundation/data/records'
import { t } from '../../foundation/language/texts'
import { ReactiveVar } from '../../platform/reactivity'
import { SwitchField } from '../../shell/forms/SwitchField'
import { TextField } from '../../shell/forms/TextField'
import { Tag } from '../../shell/widgets/Tag'
import './tokenpass.css'

/**
 * With `readOnly` the switch and the chips are disabled, and the fields for a new token are not
 * drawn at all.
 */
interface Props {
  value: TokenpassRequirement
  onChange: (requirement: TokenpassRequirement) => void
  readOnly?: boolean
  placeholders?: Placeholders
}

/** The two fields are described in other words where a room is created. */
interface Placeholders {
  token: string
  balance: string
}

type Entry = TokenpassRequirement['tokens'][number]

export const RequirementEditor = (props: Props) => {
  const requiresAll = () => props.value.require === 'all'
  // Serves removal and adding alike, and so keeps token names unique. If A with 1 and B with 2 are
  // listed, adding A with 5 gives B with 2, then A with 5: the new balance replaces the old one
  // and moves to the end.
  const without = (token: string) => props.value.tokens.filter((entry) => entry.token !== token)
  const setTokens = (tokens: Entry[]) => props.onChange({ ...props.value, tokens })
  return (
    <div class="tokenpass">
      <SwitchField
        label={t(requiresAll() ? 'Require_all_tokens' : 'Require_any_token')}
        description={t(
          requiresAll()
            ? 'All_added_tokens_will_be_required_by_the_user'
            : 'At_least_one_added_token_is_required_by_the_user',
        )}
        disabled={props.readOnly}
        value={requiresAll()}
        onChange={(all) => props.onChange({ ...props.value, require: all ? 'all' : 'any' })}
      />
      <Show when={props.value.tokens.length > 0}>
        <fieldset class="pn-chips tokenpass__tokens" aria-label={t('Tokens')} disabled={props.readOnly}>
          <For each={props.value.tokens}>
            {({ token, balance }) => (
              <Tag text={token} title={`balance: ${balance}`} onRemove={() => setTokens(without(token))} />
            )}
          </For>
        </fieldset>
      </Show>
      <Show when={!props.readOnly}>
        <NewToken placeholders={props.placeholders} onAdd={(entry) => setTokens([...without(entry.token), entry])} />
      </Show>
    </div>
  )
}

const NewToken = (props: { placeholders?: Placeholders; onAdd: (entry: Entry) => void }) => {
  const token = new ReactiveVar('')
  const balance = new ReactiveVar('')
  // Both texts must be filled in first, since `Number('')` is 0 and would pass as a balance. The
  // text '0' is not empty, so a balance of zero is allowed; '-1' is refused, and so is text that
  // is not a number, because NaN >= 0 is false.
  const isComplete = () => Boolean(token.get() && balance.get()) && Number(balance.get()) >= 0
  const add = () => {
    // The disabled button doesn't stop the Enter key, which comes here directly.
    if (!isComplete()) return
    // The balance is passed on as the text that was typed, not as a number.
    props.onAdd({ token: token.get(), balance: balance.get() })
    token.set('')
    balance.set('')
  }
  /** Enter would otherwise submit the form around these fields. */
  const addOnEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    // Comes before the check in `add`, so that Enter on an incomplete entry doesn't submit the
    // surrounding form either.
    event.preventDefault()
    add()
  }
  return (
    <>
      <TextField
        verbatim
        label={t('Tokens_Required')}
        placeholder={props.placeholders?.token ?? t('Tokens_Required_Input_Placeholder')}
        description={t('Tokens_Required_Input_Description')}
        value={token.get()}
        onChange={(text) => token.set(text)}
        onKeyDown={addOnEnter}
      />
      <TextField
        type="number"
        min="0"
        step="any"
        label={t('Tokens_Minimum_Needed_Balance')}
        placeholder={props.placeholders?.balance ?? t('Tokens_Minimum_Needed_Balance_Placeholder')}
        description={t('Tokens_Minimum_Needed_Balance_Description')}
        value={balance.get()}
        onChange={(text) => balance.set(text)}
        onKeyDown={addOnEnter}
      />
      <button type="button" class="pn-button" disabled={!isComplete()} onClick={add}>
        {t('Add')}
      </button>
    </>
  )
}
