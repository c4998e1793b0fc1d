/*
 * Sorts, searches and labels the entries of a WebDAV folder, without changing the arrays it is
 * given. Folder paths made here start and end with a slash.
 */
import { escapeRegExp } from '../../platform/escapeRegExp'
import { fileLook } from '../fileLook'
import { formatBytes } from '../formatBytes'
import type { WebdavNode } from './names'

export type SortKey = 'name' | 'size' | 'date'

const comparisons: Record<SortKey, (a: WebdavNode, b: WebdavNode) => number> = {
  name: (a, b) => a.basename.localeCompare(b.basename),
  // An entry without a size counts as 0, which puts folders without one first in ascending order.
  size: (a, b) => (a.size ?? 0) - (b.size ?? 0),
  date: (a, b) => Date.parse(a.lastmod) - Date.parse(b.lastmod),
}

/**
 * The sort is stable and a descending one negates the comparison, so equal entries keep their
 * order in both directions.
 */
export const sortNodes = (nodes: WebdavNode[], by: SortKey, direction: 'asc' | 'desc') =>
  nodes.toSorted((a, b) => comparisons[by](a, b) * (direction === 'asc' ? 1 : -1))

/** Finds the text at the start of a word. Only ASCII words have boundaries, so the start of the name counts too. */
export const searchNodes = (nodes: WebdavNode[], text: string) => {
  // Escaped, so the dot in `.pdf` matches only a dot.
  const pattern = new RegExp(`(?:^|\\b)${escapeRegExp(text)}`, 'i')
  return nodes.filter(({ basename }) => pattern.test(basename))
}

/** The folders on the way to this one, and itself. */
export const pathSteps = (folder: string) => {
  const names = folder.split('/').filter(Boolean)
  return names.map((name, index) => ({ name, path: `/${names.slice(0, index + 1).join('/')}/` }))
}

/**
 * `/a/b` has the steps `/a/` and `/a/b/`, and the last but one is the parent. With fewer than two
 * steps the root remains.
 */
export const parentFolder = (folder: string) => pathSteps(folder).at(-2)?.path ?? '/'

export const shorten = (name: string, limit: number) => {
  // Split into code points, so that a cut can't fall inside a surrogate pair.
  const characters = [...name]
  return characters.length < limit
    ? name
    : `${characters.slice(0, limit - 10).join('')}…${characters.slice(-7).join('')}`
}

export const sizeText = ({ type, size = 0 }: Pick<WebdavNode, 'type' | 'size'>) => {
  if (type === 'directory') return ''
  return size >= 1 ? formatBytes(size, { step: 1024, decimals: 2 }) : '0 B'
}

export const iconOf = ({ type, mime }: WebdavNode) => (type === 'directory' ? 'folder' : fileLook(mime).icon)
