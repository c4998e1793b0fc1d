/*
 * Offers what was found in an import file as two tick lists and posts the choice to `startImport`.
 * One store from `createTicks` serves both lists and the two bulk buttons. It knows entries by
 * object identity, so the lists, the buttons and the request must all use the very objects in
 * `props`. A start that succeeds leads on to the progress screen.
 */
import { Show } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { APIClient, type RequestError } from '../../foundation/network/rest'
import { latest } from '../../platform/requests'
import { sendOn, showImporterException } from './importFlow'
import type { ImportFileData } from './records'
import { createTicks, TickList } from './TickList'

/** Lets the administrator choose users and channels, and starts the import. */
export const Selection = (props: ImportFileData) => {
  const ticks = createTicks()
  const request = latest(() => {
    // Bots are not listed, so nobody could untick them: the store would report them as ticked. The
    // check of `is_bot` sends them with `do_import: false`.
    const users = props.users.map((user) => ({ ...user, do_import: !user.is_bot && ticks.has(user) }))
    const channels = props.channels.map((channel) => ({ ...channel, do_import: ticks.has(channel) }))
    return APIClient.v1.post('startImport', { input: { users, channels } })
  })
  const start = () =>
    request.run().then(
      () => sendOn('admin-import-progress'),
      (error) => {
        // A failure without a text of its own falls back to this key. The message is shown for
        // every failure, also when the screen is left just after.
        showImporterException(error, 'Failed_To_Start_Import')
        // Without an answer the ticks must stay: a new selection has all ticked.
        if ((error as RequestError).xhr.status > 0) sendOn('admin-import')
      },
    )
  // Only adds to what is unticked, so entries unticked by hand stay that way.
  const untickDeleted = () =>
    ticks.set(
      props.users.filter((user) => user.is_deleted),
      false,
    )
  const untickArchived = () =>
    ticks.set(
      props.channels.filter((channel) => channel.is_archived),
      false,
    )

  return (
    <div class="import-selection">
      <section class="import-selection__wide">
        <h2>{t('Actions')}</h2>
        <div class="pn-button-group">
          <button type="button" class="pn-button" onClick={untickDeleted}>
            {t('Importer_Prepare_Uncheck_Deleted_Users')}
          </button>
          <button type="button" class="pn-button" onClick={untickArchived}>
            {t('Importer_Prepare_Uncheck_Archived_Channels')}
          </button>
          <button type="button" class="pn-button pn-button--primary" disabled={request.running()} onClick={start}>
            {t('Importer_Prepare_Start_Import')}
          </button>
        </div>
      </section>
      <h2 class="import-selection__wide">
        {t('Messages')}: {props.message_count}
      </h2>
      <Show when={props.users.length > 0}>
        <TickList
          title={t('Users')}
          entries={props.users.filter((user) => !user.is_bot)}
          ticks={ticks}
          label={({ username, email }) => (email ? `${username} - ${email}` : username)}
          notes={(user) => [
            user.is_deleted && t('Deleted'),
            user.is_email_taken && t('Duplicated_Email_address_will_be_ignored'),
          ]}
        />
      </Show>
      <Show when={props.channels.length > 0}>
        <TickList
          title={t('Channels')}
          entries={props.channels}
          ticks={ticks}
          label={({ name }) => name}
          notes={(channel) => [channel.is_archived && t('Importer_Archived'), channel.is_private && t('Private_Group')]}
        />
      </Show>
    </div>
  )
}
