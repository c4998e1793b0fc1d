/*
 * Manages personal access tokens: creating, regenerating and removing them by name. The list is
 * loaded over REST and holds only the last part of each token, while changes go through realtime
 * methods. Creating and regenerating return the full token, which goes straight into a dialog and
 * is not kept in the page's state. After each successful change the list is reloaded instead of
 * being edited locally.
 */
import { Show, untrack } from 'solid-js'
import { DateFormat } from '../foundation/language/dates'
import { t } from '../foundation/language/texts'
import { APIClient } from '../foundation/network/rest'
import { hasAllPermission } from '../foundation/users/permissions'
import { accounts } from '../platform/accounts'
import { loaded } from '../platform/loaded'
import { escapeHTML } from '../platform/markup'
import { computed } from '../platform/reactivity'
import { realtime } from '../platform/realtime'
import { oneAtATime } from '../platform/requests'
import { template } from '../platform/templates'
import { handleError } from '../shell/errors'
import { createForm } from '../shell/forms/createForm'
import { Form } from '../shell/forms/Form'
import { SubmitButton } from '../shell/forms/SubmitButton'
import { TextField } from '../shell/forms/TextField'
import { removeColumn } from '../shell/lists/RemoveButton'
import { Table } from '../shell/lists/Table'
import { Icon } from '../shell/look/Icon'
import { confirm } from '../shell/overlays/confirm'
import { modal } from '../shell/overlays/modal'
import { toast } from '../shell/overlays/toasts'
import { Page, PageContent } from '../shell/pages/Page'
import { LoadFailed } from '../shell/widgets/LoadFailed'
import { Loading } from '../shell/widgets/Loading'
import type { PersonalAccessToken } from './names'
import './tokens.css'

const fetchTokens = () => APIClient.v1.get('users.getPersonalAccessTokens')

/** The only place where the token's text is ever held. */
const showToken = (token: string) =>
  modal.push({
    type: 'success',
    title: t('API_Personal_Access_Token_Generated'),
    text: t('API_Personal_Access_Token_Generated_Text_Token_s_UserId_s', {
      token: escapeHTML(token),
      userId: escapeHTML(accounts.userId() ?? ''),
    }),
    html: true,
    confirmButtonText: t('Ok'),
  })

const TokensPage = template('accountTokens', {
  setup: () => {
    // Both the request for the list and the drawing of the page depend on this, so without the
    // permission nothing is fetched or shown.
    const isAllowed = computed(() => hasAllPermission('create-personal-access-tokens'))
    // untrack keeps anything reactive that the request reads from becoming a dependency, so only a
    // change of the permission makes the loader run anew.
    const list = loaded(() => (isAllowed() ? untrack(fetchTokens) : undefined))

    const form = createForm({
      id: 'form-tokens',
      load: () => ({ tokenName: '' }),
      async save({ tokenName }) {
        // A name made only of spaces is refused before the server is called. Other names are
        // trimmed, so " deploy " is stored as "deploy".
        if (!tokenName.trim()) {
          toast.error(t('Please_fill_a_token_name'))
          return false
        }
        // A failed call throws here, so neither the dialog nor the reload happens.
        showToken(await realtime.call('personalAccessTokens:generateToken', { tokenName: tokenName.trim() }))
        // Does not wait for the dialog to be closed, so the new row can appear behind it.
        list.reload()
      },
      // Empties the field for the next token. The written return type is needed because form is
      // used inside its own initialiser, where TypeScript could not infer it.
      onSaved: (): void => form.markSaved({ tokenName: '' }),
    })

    // Asks first, because the old token stops working as soon as the new one exists. The name
    // identifies the token and stays the same.
    const regenerate = async (tokenName: string) => {
      const text = `${tokenName}\n${t('API_Personal_Access_Tokens_Regenerate_Modal')}`
      if (!(await confirm({ text, confirmButtonText: t('API_Personal_Access_Tokens_Regenerate_It') }))) return
      showToken(await realtime.call('personalAccessTokens:regenerateToken', { tokenName }))
      list.reload()
    }

    // Has the same signature as regenerate, so that change can run either of them.
    const remove = async (tokenName: string) => {
      const text = `${tokenName}\n${t('API_Personal_Access_Tokens_Remove_Modal')}`
      if (!(await confirm({ text }))) return
      // A failure leaves the function here and is reported by change, so the toast for success
      // cannot appear.
      await realtime.call('personalAccessTokens:removeToken', { tokenName })
      toast.success(t('Removed'))
      list.reload()
    }

    // The action is an argument so that regenerating and removing share one runner and one busy
    // state, and cannot overlap. Errors of both end in handleError.
    const change = oneAtATime((action: typeof remove, name: string) => action(name).catch(handleError))

    return {
      isAllowed,
      form,
      list,
      // Undefined until a list has arrived, which the view tells apart from an empty one. An empty
      // array is truthy, so the text for no tokens appears only after loading.
      tokens: () => list.value()?.tokens,
      busy: change.running,
      regenerate: (name: string) => change.run(regenerate, name),
      remove: (name: string) => change.run(remove, name),
    }
  },

  view: (page) => (
    <Page title={t('Personal_Access_Tokens')}>
      <Show when={page.isAllowed()}>
        <PageContent>
          <div class="pn-column access-tokens">
            <Form form={page.form} autocomplete="off">
              <div class="pn-field-row">
                <TextField
                  label={t('API_Personal_Access_Tokens_To_REST_API')}
                  placeholder={t('API_Add_Personal_Access_Token')}
                  {...page.form.field('tokenName')}
                />
                <SubmitButton form={page.form} text={t('Add')} />
              </div>
            </Form>
            <Table
              label={t('Personal_Access_Tokens')}
              rows={page.tokens() ?? []}
              by="name"
              empty={page.tokens() && t('There_are_no_personal_access_tokens_created_yet')}
              columns={[
                {
                  label: t('API_Personal_Access_Token_Name'),
                  // bdi isolates the name's writing direction, so a right-to-left name does not
                  // reorder the text around it.
                  cell: ({ name }) => <bdi class="pn-table-title">{name}</bdi>,
                },
                {
                  label: t('Created_at'),
                  secondary: true,
                  // createdAt arrives as text and has to become a Date before it is formatted.
                  cell: ({ createdAt }) => DateFormat.format(new Date(createdAt), 'L LT'),
                },
                {
                  label: t('Last_token_part'),
                  width: '120px',
                  // The fixed direction keeps the dots in front of the token's part in
                  // right-to-left languages too.
                  cell: (token) => <code dir="ltr">...{token.lastTokenPart}</code>,
                },
                {
                  label: '',
                  width: '56px',
                  // aria-disabled leaves the button focusable and does not block clicks, so
                  // holding back a second action is up to the runner behind page.regenerate.
                  cell: (token) => (
                    <button
                      type="button"
                      class="pn-tool pn-tool--small"
                      title={t('API_Personal_Access_Tokens_Regenerate_It')}
                      aria-disabled={page.busy()}
                      onClick={() => page.regenerate(token.name)}
                    >
                      <Icon name="ccw" />
                    </button>
                  ),
                },
                removeColumn<PersonalAccessToken>(
                  ({ name }) => name,
                  ({ name }) => page.remove(name),
                ),
              ]}
            />
            <Show when={page.list.loading() && !page.tokens()}>
              <Loading />
            </Show>
            <Show when={page.list.error()}>{(error) => <LoadFailed error={error()} onRetry={page.list.reload} />}</Show>
          </div>
        </PageContent>
      </Show>
    </Page>
  ),
})

declare module '../platform/templates' {
  interface Templates {
    accountTokens: typeof TokensPage
  }
}
