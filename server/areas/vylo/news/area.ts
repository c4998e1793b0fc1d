/*
 * Answers the client's news requests from the sample entries, and draws the cover pictures that
 * those entries point to. The methods require a signed-in user, check the arguments and then
 * filter lists; nothing is stored. The cover route is open to callers without a user.
 */
import { check, checkArrayOf, checkOptional } from '../../../core/check'
import { ServerError } from '../../../core/errors'
import { content } from '../../../core/replies'
import type { Server } from '../../../core/server'
import { cover } from './covers'
import { categories, sampleEntries, tags, themes } from './sample'

/**
 * An empty part matches every text, but a missing text matches nothing, not even an empty part.
 */
const contains = (text: string | undefined, part: string) => text?.toLowerCase().includes(part.toLowerCase())

/**
 * A missing or empty list sets no limit.
 */
const allows = (wanted: number[] | undefined, id: number) => !wanted?.length || wanted.includes(id)

const platformList = <Item>(data: Item[]) => ({ data: { data } })

/** Plays the platform's news. */
export const register = (server: Server) => {
  // Built anew on each call, so server.url is read when a request comes and not when register
  // runs.
  const entries = () => sampleEntries(`${server.url}/platform`)

  server.route('GET', '/platform/covers/:file', ({ params }) => {
    const seed = /^(\d+)\.svg$/.exec(params.file)?.[1]
    return seed ? content('svg', cover(Number(seed))) : undefined
  })

  server.method('importCVPNews', function (request) {
    this.requireUser()
    check(request, 'object')
    const { languages, limit, page, search = '', categoryId, themeId } = request
    checkArrayOf(languages, 'string')
    check(limit, 'number')
    check(page, 'number')
    check(search, 'string')
    const [tagIds, communityIds] = [request.tags ?? [], request.communityIds ?? []]
    checkArrayOf(tagIds, 'number')
    checkArrayOf(communityIds, 'number')
    // Unlike tags and communities, an empty list of languages matches nothing. Pages count from 1:
    // with a limit of 10, page 2 is slice(10, 20). The cut comes last, so that pages are counted
    // over matches only.
    const found = entries()
      .filter((entry) => languages.includes(entry.language) && allows(communityIds, entry.communityId))
      .filter((entry) => allows(tagIds, entry.tagId) && (!themeId || entry.themeId === themeId))
      .map(({ article }) => article)
      .filter(({ title, category }) => contains(title, search) && (!categoryId || category?.id === categoryId))
      .slice((page - 1) * limit, page * limit)
    // A page past the end also lands here, not just a search without matches.
    if (found.length === 0) throw new ServerError('404', 'No article found')
    return platformList(found)
  })

  server.method('importCVPLastNews', function (request) {
    this.requireUser()
    check(request, 'object')
    const { lng, id, communityId } = request
    check(id, 'number')
    checkOptional(communityId, 'number')
    // Ids grow with newer articles, so a larger id means later news. Finding none gives an empty
    // list here, not an error.
    const newer = entries().filter((entry) => entry.article.id > id && entry.language === lng)
    const data = newer.filter((entry) => !communityId || entry.communityId === communityId)
    return { data: data.map(({ article }) => ({ id: article.id })) }
  })

  server.method('getCategories', function () {
    this.requireUser()
    return platformList(categories)
  })

  server.method('getTags', function (language, text) {
    this.requireUser()
    check(text, 'string')
    // Any language other than en and nl falls back to French.
    const field = language === 'en' ? 'nameEn' : language === 'nl' ? 'nameNl' : 'nameFr'
    return platformList(tags.filter((tag) => contains(tag[field], text)))
  })

  server.method('getThemesByCommunity', function (_language, communityId) {
    this.requireUser()
    check(communityId, 'number')
    return platformList(
      themes.filter((theme) => theme.communityId === communityId).map(({ id, title }) => ({ id, title })),
    )
  })
}
