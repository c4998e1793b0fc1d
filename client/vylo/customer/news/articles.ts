/*
 * Fetches articles from the server and derives from them what the cards and pages show. The checks
 * are built from the inside out, ranges into blocks, blocks and entities into the content, and
 * that into `article`, through which each reply passes. The functions after them pick the cover,
 * the name in the user's language and the credits.
 */
import { listOf, mapOf, number, passing, record, title, wholeText } from '../../../foundation/data/checks'
import { realtime } from '../../../platform/realtime'
import { platformImage } from '../../config'
import { primaryLanguage } from '../../language'
import type { Contributor, NewsArticle, NewsRequest, NewsTag } from './records'

const contributor = record([
  [title, 'firstName', 'lastName', 'company', 'headline'],
  [wholeText, 'avatarUrl', 'avatar'],
  [number, 'priority'],
  [record([[title, 'head']]), 'signature'],
])

/**
 * Shared by both kinds of range: inline styles use `style`, entity ranges use `key`.
 */
const range = record(
  [
    [number, 'offset', 'length'],
    [title, 'style', 'key'],
  ],
  ['offset', 'length'],
)
const block = record(
  [
    [wholeText, 'type', 'text'],
    [number, 'depth'],
    [listOf(range), 'inlineStyleRanges', 'entityRanges'],
  ],
  ['type', 'text'],
)
const entity = record(
  [
    [title, 'type'],
    [record([[wholeText, 'url', 'src', 'alt', 'alignment', 'width']]), 'data'],
  ],
  ['type'],
)
const contentState = record(
  [
    [listOf(block), 'blocks'],
    [mapOf(entity), 'entityMap'],
  ],
  ['blocks'],
)

const article = record<NewsArticle>(
  [
    [number, 'id'],
    [title, 'title'],
    [wholeText, 'url', 'publishedAt', 'externalUrl', 'content'],
    [record([[wholeText, 'fullMediaUrl', 'webPath']]), 'main_media'],
    [record([[title, 'nameFr', 'nameNl', 'nameEn', 'colorCode']]), 'category'],
    [record([[title, 'name', 'abbreviation']]), 'organization'],
    [listOf(contributor), 'author', 'avatars'],
    [contentState, 'contentState'],
  ],
  ['id'],
)

export const fetchArticles = async (request: NewsRequest) => {
  const reply = await realtime.apply('importCVPNews', [request], { repeatable: true })
  // A reply without a list counts as no articles.
  return passing(article, reply?.data?.data ?? [])
}

/**
 * Falls back to a bundled picture when the article has no usable one.
 */
export const coverOf = ({ main_media }: NewsArticle) =>
  platformImage(main_media?.fullMediaUrl, main_media?.webPath) ?? 'vylo/images/article-cover-small.jpg'

/** The platform has names in three languages. Everybody else reads its own, French. */
export const localName = ({ nameFr, nameNl, nameEn }: NewsTag) =>
  ({ nl: nameNl, en: nameEn })[primaryLanguage()] ?? nameFr ?? ''

export interface Credit {
  name: string
  headline?: string
  picture?: string
}

/**
 * Leaves out a missing part together with its space; with neither name the result is empty.
 */
export const fullName = ({ firstName, lastName }: Contributor) => [firstName, lastName].filter(Boolean).join(' ')

/**
 * The default for `name` also covers a contributor whose company is undefined.
 */
export const credit = ({ avatarUrl, avatar }: Contributor, name = '', headline?: string): Credit => ({
  name,
  headline,
  picture: platformImage(avatarUrl, avatar),
})

/** Those whom an article's card names. */
export const creditsOf = ({ isExternal, author, avatars }: NewsArticle) => {
  if (isExternal) return []
  // `filter` makes a new array, so the sort below doesn't reorder the article's own authors.
  const signers = (author ?? []).filter(({ enableAvatar }) => enableAvatar)
  // Lowest priority first, and a missing one counts as 0: priorities 2, none, 1 come out as none,
  // 1, 2.
  signers.sort((a, b) => (a.priority ?? 0) - (b.priority ?? 0))
  // Authors come before the others. `||` is needed for the company to step in, as `fullName` gives
  // an empty text and not undefined.
  return [
    ...signers.map((signer) => credit(signer, fullName(signer), signer.signature?.head)),
    ...(avatars ?? []).map((other) => credit(other, fullName(other) || other.company, other.headline)),
  ]
}
