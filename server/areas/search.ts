/*
 * Answers searches with one of two providers, picked on each call by the Search_Provider setting.
 * Both turn the text into an escaped, case-insensitive pattern and run it through findMessages
 * over a list of room ids, which is what limits the messages a caller gets. The plain provider
 * returns message documents from one room, or from the caller's own rooms as well. The Chatpal one
 * marks the hits and adds matching users and rooms, and it alone gives suggestions. Terms and keys
 * are answered from this module, with no outside call.
 */
import { escapeRegExp } from '../../client/platform/escapeRegExp'
import { randomId } from '../../client/platform/random'
import type { Provider, SearchResult } from '../../client/search/names'
import { perServer } from '../core/area'
import type { Caller } from '../core/caller'
import { check, checkOptional } from '../core/check'
import type { Server } from '../core/server'
import { privateSettings } from '../core/settings'

export const settings = [
  privateSettings('Search', {
    Search_Provider: { value: 'defaultProvider', values: ['defaultProvider', 'chatpalProvider'] },
    Search_PageSize: 10,
    Search_GlobalSearchEnabled: true,
  }),
  privateSettings('Search > Chatpal', {
    Chatpal_API_Key: { value: '', type: 'password' },
    Chatpal_DefaultResultType: {
      value: 'All',
      values: [
        ['All', 'Chatpal_All_Results'],
        ['Messages', 'Chatpal_Messages_Only'],
      ],
    },
  }),
]

const terms: Record<string, string> = {
  en: '<h3>Sample terms</h3><p>The stand-in asks no service. Its keys are <b>for trying only</b>.</p>',
  de: '<h3>Beispielbedingungen</h3><p>Es wird kein Dienst gefragt. Die Schlüssel sind <b>nur zum Ausprobieren</b>.</p>',
}

/**
 * Lower-cased addresses that have already been given a key. The keys themselves are not kept here.
 */
const keyOwners = perServer(() => new Set<string>())

/**
 * Escaping makes "a.b" match just those three characters, not "axb". There is no "g" flag, so the
 * pattern holds no position between uses and can be shared by several queries.
 */
const containing = (text: string) => new RegExp(escapeRegExp(text.trim()), 'i')

export const register = (server: Server) => {
  const { data } = server
  const isChatpal = () => data.setting('Search_Provider') === 'chatpalProvider'
  const pageSize = () => Number(data.setting('Search_PageSize'))

  // Goes by subscriptions, so rooms that the caller could read but has not joined are left out.
  const ownRooms = (caller: Caller) =>
    data.subscriptions.find({ 'u._id': caller.requireUser()._id }).map(({ rid }) => rid)

  /** Messages with a type are notices or encrypted, and are never found. */
  const findMessages = (rids: string[], msg: RegExp) =>
    data.messages.find({ rid: { $in: rids }, t: { $exists: false }, msg }, { sort: { ts: -1 } })

  const builtInSearch = (caller: Caller, text: string, rid: unknown, { searchAll, limit }: Record<string, unknown>) => {
    checkOptional(limit, 'number')
    // The room is checked before anything is searched, and the id of the room found is used, not
    // the value sent.
    const rids = [caller.requireRoom(rid)._id]
    // The current room may now be listed twice. That does no harm, as $in still yields a message
    // once.
    if (searchAll && data.setting('Search_GlobalSearchEnabled')) rids.push(...ownRooms(caller))
    // The messages come newest first, so the cut drops the oldest. A limit of 0 is kept by ?? and
    // gives none.
    return { message: { docs: findMessages(rids, containing(text)).slice(0, limit ?? pageSize()) } }
  }

  const chatpalSearch = (
    caller: Caller,
    text: string,
    { resultType, start, rows }: Record<string, unknown>,
  ): SearchResult => {
    checkOptional(start, 'number')
    checkOptional(rows, 'number')
    const wanted = containing(text)
    // Copies the pattern with "g" added, so that all hits are wrapped, and $& puts back the text
    // as written: "shop" turns "Shop shop" into "<em>Shop</em> <em>shop</em>". A missing field
    // stays undefined.
    const mark = (field?: string) => field?.replace(new RegExp(wanted, 'gi'), '<em>$&</em>')
    // numFound counts the hits before the cut, so a client can tell whether more pages follow: 25
    // hits from 20 with 10 rows give 5 docs and numFound 25.
    const page = (found: object[], from = 0) => ({
      docs: found.slice(from, from + (rows ?? pageSize())),
      numFound: found.length,
    })
    const rids = ownRooms(caller)
    const messages = findMessages(rids, wanted).map(({ _id, rid, ts, u, msg }) => ({
      _id,
      rid,
      created: ts,
      username: u.username,
      text: mark(msg),
    }))
    // Paging by start applies to messages. Users and rooms below are given from their first hit.
    const message = { ...page(messages, start ?? 0), start: start ?? 0 }
    // Leaves before users and rooms are queried. Any other resultType, or none, gives all three
    // parts.
    if (resultType === 'Messages') return { message }
    const users = data.users.find({ username: { $exists: true }, $or: [{ username: wanted }, { name: wanted }] })
    // Kept to the caller's own rooms, since a name or topic would otherwise show that a room
    // exists.
    const rooms = data.rooms.find({ _id: { $in: rids }, $or: [{ name: wanted }, { topic: wanted }] })
    return {
      message,
      user: page(users.map(({ username, name }) => ({ user_username: mark(username), user_name: mark(name) }))),
      room: page(rooms.map(({ _id, name, topic }) => ({ _id, room_name: mark(name), room_topic: mark(topic) }))),
    }
  }

  server.method('parlonetSearch.getProvider', function (): Provider {
    this.requireUser()
    if (isChatpal()) {
      return {
        key: 'chatpalProvider',
        icon: 'magnifier',
        resultTemplate: 'ChatpalSearchResultTemplate',
        suggestionItemTemplate: 'ChatpalSuggestionItemTemplate',
        supportsSuggestions: true,
        settings: { PageSize: pageSize(), DefaultResultType: String(data.setting('Chatpal_DefaultResultType')) },
      }
    }
    return {
      key: 'defaultProvider',
      icon: 'magnifier',
      resultTemplate: 'DefaultSearchResultTemplate',
      suggestionItemTemplate: 'DefaultSuggestionItemTemplate',
      supportsSuggestions: false,
      settings: { PageSize: pageSize(), GlobalSearchEnabled: data.setting('Search_GlobalSearchEnabled') === true },
    }
  })

  server.method('parlonetSearch.search', function (text, context, payload) {
    this.requireUser()
    check(text, 'string')
    check(context, 'object')
    check(payload, 'object')
    // Just the plain provider needs the room from the context. It checks the id itself with
    // requireRoom.
    return isChatpal() ? chatpalSearch(this, text, payload) : builtInSearch(this, text, context.rid, payload)
  })

  server.method('parlonetSearch.suggest', function (text) {
    check(text, 'string')
    // Stands before the early return because it is also what requires a user.
    const rids = ownRooms(this)
    if (!isChatpal() || !text.trim()) return []
    // The source carries no flags, so "i" is given again. The pattern starts at a word's beginning
    // and runs to its end: "sho" finds "shopping" but not "workshop".
    const word = new RegExp(`\\b${containing(text).source}\\w*`, 'i')
    // The messages were found with this same pattern, so exec has a match. One word is taken from
    // a message, its first hit.
    const words = findMessages(rids, word).map(({ msg }) => word.exec(msg)![0].toLowerCase())
    // Lower case came first, so "Shop" and "shop" count as one here. The Set keeps the order, so
    // words from the newest messages win the five places.
    return [...new Set(words)].slice(0, 5).map((text) => ({ text }))
  })

  server.method('chatpalUtilsGetTaC', function (language) {
    this.requireUser()
    return terms[language === 'de' ? 'de' : 'en']
  })

  server.method('chatpalUtilsCreateKey', function (email) {
    this.requireAdmin()
    check(email, 'string')
    // An address gets one key. Asking again, in whatever case, gives undefined and not an error.
    if (keyOwners(server).has(email.toLowerCase())) return undefined
    keyOwners(server).add(email.toLowerCase())
    return randomId()
  })
}
