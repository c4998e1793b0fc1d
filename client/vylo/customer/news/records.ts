export interface NewsTag {
  id: number
  nameFr?: string
  nameNl?: string
  nameEn?: string
}

export interface NewsCategory extends NewsTag {
  colorCode?: string
}

export interface NewsTheme {
  id: number
  title: string
}

export interface Contributor {
  id: number
  firstName?: string
  lastName?: string
  avatarUrl?: string
  /** Under `CVP_API_URL`. */
  avatar?: string
}

export interface Author extends Contributor {
  enableAvatar?: boolean
  priority?: number
  signature?: { head?: string }
}

/** Offsets and lengths count code points. */
export interface TextRange {
  offset: number
  length: number
}

export interface Block {
  type: string
  text: string
  depth?: number
  inlineStyleRanges?: (TextRange & { style: string })[]
  entityRanges?: (TextRange & { key: number | string })[]
}

export interface Entity {
  type: string
  /** A link has `url`. An image has `src`, and its `width` is in per cent. */
  data?: { url?: string; src?: string; alt?: string; alignment?: string; width?: number }
}

/** A text as the platform's rich-text editor stores it. */
export interface ContentState {
  blocks: Block[]
  entityMap?: Record<string, Entity | undefined>
}

export interface NewsArticle {
  id: number
  title: string
  /** Its path segment on the platform's blog. */
  url: string
  main_media?: { fullMediaUrl?: string; webPath?: string }
  category?: NewsCategory
  organization?: { name: string; abbreviation?: string }
  /** As "YYYY-MM-DD HH:mm:ss". */
  publishedAt: string
  author?: Author[]
  /** Further contributors, mostly companies. */
  avatars?: (Contributor & { company?: string; headline?: string })[]
  isExternal?: boolean
  externalUrl?: string
  contentState?: ContentState
  /** The body as markup, where there is no `contentState`. */
  content?: string
}

export interface NewsRequest {
  languages: string[]
  limit: number
  /** From 1. */
  page: number
  search?: string
  categoryId?: number
  tags?: number[]
  themeId?: number
  communityIds?: number[]
}
