/*
 * Builds the rows of the information page, one function per section. Each takes a part of the
 * server's report or the client's own `Info`, and returns entries in the order they are shown.
 * Reports may be empty or partial: a missing value mostly leaves its row in place with an empty
 * cell, so the table keeps its shape while loading. Dates, sizes and durations go through the
 * formatters, while other values are passed on as they are.
 */
import { Info } from '../../foundation/Info'
import { t } from '../../foundation/language/texts'
import { formatCPULoad, formatDate, formatHumanReadableTime, formatMemorySize } from './formatters'
import type { ServerInstance, Statistics } from './statistics'

/** A row of the information page. A `direct` value shows while the others are loading. */
export type Entry = [label: string, value: string | number | null | undefined, direct?: boolean]

/**
 * The engine version comes from `Info` and not from the report, so it is marked as direct and
 * shows during loading; without one the row is left out. A missing `oplogEnabled` reads as
 * disabled, but the skeleton covers that until the first report is there.
 */
export const serverEntries = (statistics: Statistics): Entry[] => [
  [t('Version'), statistics.version],
  ...(Info.marketplaceApiVersion ? [[t('Apps_Engine_Version'), Info.marketplaceApiVersion, true] as Entry] : []),
  [t('DB_Migration'), statistics.migration?.version],
  [t('DB_Migration_Date'), formatDate(statistics.migration?.lockedAt)],
  [t('Installed_at'), formatDate(statistics.installedAt)],
  [t('Uptime'), formatHumanReadableTime(statistics.process?.uptime)],
  [t('Deployment_ID'), statistics.uniqueId],
  [t('PID'), statistics.process?.pid],
  [t('Running_Instances'), statistics.instanceCount],
  [t('OpLog'), statistics.oplogEnabled ? t('Enabled') : t('Disabled')],
]

/**
 * Called without an argument it describes the running client, since `Info` is the default. The
 * date is shown just as the build recorded it, unlike the one in `buildEntries`.
 */
export const commitEntries = ({ commit } = Info): Entry[] => [
  [t('Hash'), commit.hash],
  [t('Date'), commit.date],
  [t('Branch'), commit.branch],
  [t('Tag'), commit.tag],
  [t('Author'), commit.author],
  [t('Subject'), commit.subject],
]

/**
 * `os` and `process` may both be missing, hence the optional chaining throughout. `process` is the
 * server's, taken from the report. For the processors only their number is shown, not the list.
 */
export const runtimeEntries = ({ os, process, mongoVersion, mongoStorageEngine }: Statistics): Entry[] => [
  [t('OS_Type'), os?.type],
  [t('OS_Platform'), os?.platform],
  [t('OS_Arch'), os?.arch],
  [t('OS_Release'), os?.release],
  [t('Node_version'), process?.nodeVersion],
  [t('Mongo_version'), mongoVersion],
  [t('Mongo_storageEngine'), mongoStorageEngine],
  [t('OS_Uptime'), formatHumanReadableTime(os?.uptime)],
  [t('OS_Loadavg'), formatCPULoad(os?.loadavg)],
  [t('OS_Totalmem'), formatMemorySize(os?.totalmem)],
  [t('OS_Freemem'), formatMemorySize(os?.freemem)],
  [t('OS_Cpus'), os?.cpus?.length],
]

/**
 * Uses some of the same labels as `runtimeEntries`, but describes the machine that built the
 * client, not the one the server runs on.
 */
export const buildEntries = ({ build } = Info): Entry[] => [
  [t('OS_Platform'), build.platform],
  [t('OS_Arch'), build.arch],
  [t('OS_Release'), build.osRelease],
  [t('Node_version'), build.nodeVersion],
  [t('Date'), formatDate(build.date)],
]

/**
 * Marked as direct, so that during a refresh the earlier counts stay visible while the rows around
 * them turn into skeletons.
 */
const appEntries = (apps: NonNullable<Statistics['apps']>): Entry[] => [
  [t('Stats_Total_Installed_Apps'), apps.totalInstalled, true],
  [t('Stats_Total_Active_Apps'), apps.totalActive, true],
]

/**
 * What is missing is treated in two ways. Without `apps` its two rows are left out, so they first
 * appear when a report has them. Without `integrations` its six rows stay, with empty values. All
 * else is gathered in `counts`, which may be empty.
 */
export const usageEntries = ({ apps, integrations, ...counts }: Statistics): Entry[] => [
  [t('Stats_Total_Users'), counts.totalUsers],
  [t('Stats_Active_Users'), counts.activeUsers],
  [t('Stats_App_Users'), counts.appUsers],
  [t('Stats_Non_Active_Users'), counts.nonActiveUsers],
  [t('Stats_Total_Connected_Users'), counts.totalConnectedUsers],
  [t('Stats_Online_Users'), counts.onlineUsers],
  [t('Stats_Away_Users'), counts.awayUsers],
  [t('Stats_Offline_Users'), counts.offlineUsers],
  [t('Stats_Total_Rooms'), counts.totalRooms],
  [t('Stats_Total_Channels'), counts.totalChannels],
  [t('Stats_Total_Private_Groups'), counts.totalPrivateGroups],
  [t('Stats_Total_Direct_Messages'), counts.totalDirect],
  [t('Stats_Total_Livechat_Rooms'), counts.totalLivechat],
  [t('Total_Discussions'), counts.totalDiscussions],
  [t('Total_Threads'), counts.totalThreads],
  [t('Stats_Total_Messages'), counts.totalMessages],
  [t('Stats_Total_Messages_Channel'), counts.totalChannelMessages],
  [t('Stats_Total_Messages_PrivateGroup'), counts.totalPrivateGroupMessages],
  [t('Stats_Total_Messages_Direct'), counts.totalDirectMessages],
  [t('Stats_Total_Messages_Livechat'), counts.totalLivechatMessages],
  [t('Stats_Total_Uploads'), counts.uploadsTotal],
  [t('Stats_Total_Uploads_Size'), formatMemorySize(counts.uploadsTotalSize)],
  ...(apps ? appEntries(apps) : []),
  [t('Stats_Total_Integrations'), integrations?.totalIntegrations],
  [t('Stats_Total_Incoming_Integrations'), integrations?.totalIncoming],
  [t('Stats_Total_Active_Incoming_Integrations'), integrations?.totalIncomingActive],
  [t('Stats_Total_Outgoing_Integrations'), integrations?.totalOutgoing],
  [t('Stats_Total_Active_Outgoing_Integrations'), integrations?.totalOutgoingActive],
  [t('Stats_Total_Integrations_With_Script_Enabled'), integrations?.totalWithScriptEnabled],
]

/**
 * Booleans are turned into strings, because an entry takes none and Solid would draw nothing for
 * them: `connected: false` reads "false". A missing `broadcastAuth` also reads "false", whereas a
 * missing `currentStatus` leaves its cells empty. A retry count of 0 is kept and shown, since only
 * the optional chaining guards it.
 */
export const instanceEntries = ({ address, broadcastAuth, currentStatus, instanceRecord }: ServerInstance): Entry[] => [
  [t('Address'), address],
  [t('Auth'), String(Boolean(broadcastAuth))],
  [`${t('Current_Status')} > ${t('Connected')}`, currentStatus && String(currentStatus.connected)],
  [`${t('Current_Status')} > ${t('Retry_Count')}`, currentStatus?.retryCount],
  [`${t('Current_Status')} > ${t('Status')}`, currentStatus?.status],
  [`${t('Instance_Record')} > ${t('ID')}`, instanceRecord?._id],
  [`${t('Instance_Record')} > ${t('PID')}`, instanceRecord?.pid],
  [`${t('Instance_Record')} > ${t('Created_at')}`, formatDate(instanceRecord?._createdAt)],
  [`${t('Instance_Record')} > ${t('Updated_at')}`, formatDate(instanceRecord?._updatedAt)],
]
