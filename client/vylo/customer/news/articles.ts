import { platformImage } from '../../config'
import { primaryLanguage } from '../../language'
import { read } from '../../read'
import type { Contributor, NewsArticle, NewsRequest, NewsTag } from './records'

/** Null counts as absent, in lists too. */
const withoutNulls = <T>(value: T): T => {
  if (Array.isArray(value)) return value.filter((item) => item !== null).map(withoutNulls) as T
  if (!value || typeof value !== 'object') return value
  const fields = Object.entries(value).filter(([, field]) => field !== null)
  return Object.fromEntries(fields.map(([name, field]) => [name, withoutNulls(field)])) as T
}

export const fetchArticles = async (request: NewsRequest) =>
  withoutNulls((await read('importCVPNews', request))?.data?.data ?? [])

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

export const fullName = ({ firstName, lastName }: Contributor) => [firstName, lastName].filter(Boolean).join(' ')

export const credit = ({ avatarUrl, avatar }: Contributor, name = '', headline?: string): Credit => ({
  name,
  headline,
  picture: platformImage(avatarUrl, avatar),
})

/** Those whom an article's card names. */
export const creditsOf = ({ isExternal, author, avatars }: NewsArticle) => {
  if (isExternal) return []
  const signers = (author ?? []).filter(({ enableAvatar }) => enableAvatar)
  signers.sort((a, b) => (a.priority ?? 0) - (b.priority ?? 0))
  return [
    ...signers.map((signer) => credit(signer, fullName(signer), signer.signature?.head)),
    ...(avatars ?? []).map((other) => credit(other, fullName(other) || other.company, other.headline)),
  ]
}
