/*
 * Renders the two cards about a livechat: one for the visitor, one for the conversation. Both are
 * given their records and the custom field definitions as props and fetch nothing themselves. Each
 * value goes to a `Fact` as its `when`, so a missing value is handed on as it is instead of being
 * tested here. Props are read in place and not destructured, which keeps the cards reactive when a
 * record changes.
 */
import Bowser from 'bowser'
import { createMemo, For, Show } from 'solid-js'
import { title } from '../../../foundation/data/checks'
import { DateFormat } from '../../../foundation/language/dates'
import { t } from '../../../foundation/language/texts'
import { InlineText } from '../../../messages/text/markdown/MarkdownText'
import { capitalised } from '../../../platform/capitalised'
import { Avatar } from '../../../shell/look/Avatar'
import { EmailAddress, Fact, Facts, Portrait } from '../../../shell/widgets/Facts'
import { PresenceDot } from '../../../shell/widgets/PresenceDot'
import { exactTime } from '../../exactTime'
import type { CustomField, CustomValues, LivechatRoom, Visitor } from '../../records'
import { LivechatRoomType } from '../roomType'
import { visibleFields } from './details'

/** The visitor chooses the text, and the parser's patterns are slow on long ones. */
const longestUserAgent = 500

/**
 * Gives `X 1.2` for name X and version 1.2, and X alone without a version. Without a name the
 * result is falsy, even if there is a version. The default covers a visitor whose device is
 * unknown.
 */
const withVersion = ({ name, version }: { name?: string; version?: string } = {}) =>
  name && [name, version].filter(Boolean).join(' ')

/**
 * Goes through the stored values, so they set the order, and looks up the field for each. A value
 * whose field isn't in `fields` is left out: with values for a and b but a field for b alone, one
 * fact appears. Callers pass fields that have been through `visibleFields`, so a hidden field's
 * value doesn't show.
 */
const CustomFacts = (props: { fields: CustomField[]; values?: CustomValues }) => (
  <For each={Object.keys(props.values ?? {}).flatMap((id) => props.fields.filter(({ _id }) => _id === id))}>
    {({ _id, label }) => <Fact label={label} when={props.values?.[_id]} />}
  </For>
)

export const VisitorCard = (props: { visitor: Visitor; rid: string; fields: CustomField[] }) => {
  // The username stands in for an empty name. The card shows it on a second line just when there
  // is a name too.
  const name = () => title(props.visitor.name || props.visitor.username)
  // Remembered because the status, the system and the browser all read it, and the parser should
  // run once per user agent.
  const device = createMemo(() => {
    const { userAgent } = props.visitor
    // Of a text with 2000 characters, the first 500 are parsed.
    return userAgent ? Bowser.parse(userAgent.slice(0, longestUserAgent)) : undefined
  })
  // With a user agent, the status comes from the room or its inquiry and follows their changes;
  // otherwise from the visitor record. `getUserStatus` gives undefined for a status it doesn't
  // know, and the fallback then makes it `offline`, as it does for a record without a status.
  const status = () => (device() ? LivechatRoomType.getUserStatus(props.rid) : props.visitor.status) ?? 'offline'
  return (
    <>
      <Portrait picture={<Avatar username={props.visitor.username} />}>
        <h3 title={name()}>
          <bdi>{name()}</bdi>
        </h3>
        <Show when={props.visitor.name}>
          <p>{title(props.visitor.username)}</p>
        </Show>
        <p class="pn-portrait__status">
          <PresenceDot status={status()} />
          {t(status())}
        </p>
      </Portrait>
      <Facts>
        <Fact label={t('Timezone')} when={props.visitor.utc}>
          {props.visitor.userTime} (UTC {props.visitor.utc})
        </Fact>
        <Fact label={t('Email')} when={props.visitor.visitorEmails?.length}>
          <For each={props.visitor.visitorEmails}>{(email) => <EmailAddress {...email} />}</For>
        </Fact>
        <Fact label={t('Phone')} when={props.visitor.phone?.length}>
          <For each={props.visitor.phone}>
            {({ phoneNumber }) => (
              <p>
                <bdi>{title(phoneNumber)}</bdi>
              </p>
            )}
          </For>
        </Fact>
        <Fact label={t('Created_at')} when={exactTime(props.visitor.createdAt)} />
        <Fact label={t('Last_login')} when={exactTime(props.visitor.lastLogin)} />
        <Fact label={t('IP_address')} when={props.visitor.ip} />
        <Fact label={t('Visitor_system')} when={withVersion(device()?.os)} />
        <Fact label={t('Visitor_browser')} when={withVersion(device()?.browser)} />
        <CustomFacts fields={visibleFields(props.fields, 'visitor')} values={props.visitor.livechatData} />
      </Facts>
    </>
  )
}

// @texts Agent Visitor
const closerOf = ({ closer = '', closedBy, servedBy }: LivechatRoom) => {
  // If a user closed the chat, the one who served it is called Agent and anyone else goes by
  // username. Any other closer is translated by its capitalised name, so `visitor` looks up
  // `Visitor`. An empty closer stays empty, and the card then leaves out the part with the name.
  if (closer === 'user') return closedBy?._id === servedBy?._id ? t('Agent') : closedBy?.username
  return closer && t(capitalised(closer))
}

/**
 * The topic is rendered as inline text with markup, while the tags are joined into one plain line.
 * The department comes as a separate prop because this card looks nothing up itself.
 */
export const ConversationCard = (props: { room: LivechatRoom; department?: string; fields: CustomField[] }) => (
  <section class="livechat-card">
    <h3>{t('Conversation')}</h3>
    <Facts>
      <Fact label={t('Agent')} when={props.room.servedBy?.username} />
      <Fact label={t('Facebook_Page')} when={props.room.facebook?.page?.name} />
      <Fact label={t('SMS_Enabled')} when={props.room.sms && t('Yes')} />
      <Fact label={t('Topic')} when={props.room.topic}>
        <InlineText text={props.room.topic} />
      </Fact>
      <Fact label={t('Tags')} when={props.room.tags?.join(', ')} />
      <Fact label={t('Closed_At')} when={props.room.closedAt}>
        {DateFormat.formatDateAndTime(new Date(props.room.closedAt!))}
        <Show when={closerOf(props.room)}>{(closer) => ` ${t('by')}: ${closer()}`}</Show>
      </Fact>
      <Fact label={t('Department')} when={props.department} />
      <CustomFacts fields={visibleFields(props.fields, 'room')} values={props.room.livechatData} />
    </Facts>
  </section>
)
