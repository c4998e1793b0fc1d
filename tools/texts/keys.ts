import { type ESTree, parseSync, Visitor } from 'vite'
import type { Texts } from './catalogues.ts'

/** Settings and permissions have labels under their own names, which code that only reads them doesn't show. */
const readsByName = /^(settings\.get\w*|has\w*Permission)$/
const variant = /(_(fe)?male)?(_plural)?$/

/** The strings that an expression can be, as far as they are written out in it. */
const literals = (node?: ESTree.Node): { key: string; start: number }[] => {
  if (node?.type === 'ParenthesizedExpression') return literals(node.expression)
  if (node?.type === 'ConditionalExpression') return [node.consequent, node.alternate].flatMap(literals)
  if (node?.type === 'LogicalExpression') return [node.left, node.right].flatMap(literals)
  return node?.type === 'Literal' && typeof node.value === 'string' ? [{ key: node.value, start: node.start }] : []
}

/** The literal keys that a module passes to `t`, or as a `label`, an `i18nTitle` and the like, with their positions. */
export const translatedKeys = (path: string, code: string) => {
  const keys: ReturnType<typeof literals> = []
  new Visitor({
    CallExpression({ callee, arguments: [first] }) {
      if (callee.type === 'Identifier' && callee.name === 't') keys.push(...literals(first))
    },
    Property({ key, value }) {
      if (key.type === 'Identifier' && /^(i18n|label$)/.test(key.name)) keys.push(...literals(value))
    },
  }).visit(parseSync(path, code).program)
  return keys.filter(({ key }) => key.trim())
}

/**
 * The texts that a module names, with their plural and gender variants. It names a text by any string that equals the
 * key, and a family of texts by the start of a template (`Room_${state}`) or in a comment (`@texts error-* 404`).
 */
export const namedTexts = (path: string, code: string, all: Texts): Texts => {
  const { program, comments } = parseSync(path, code)
  const strings = new Set<unknown>()
  const prefixes: string[] = []
  const skipped = new Set<ESTree.Node>()
  new Visitor({
    CallExpression({ callee, arguments: [first] }) {
      if (readsByName.test(code.slice(callee.start, callee.end))) skipped.add(first)
    },
    TSLiteralType: ({ literal }) => void skipped.add(literal),
    Literal(node) {
      if (!skipped.has(node)) strings.add(node.value)
    },
    TemplateLiteral(node) {
      const start = node.quasis[0].value.raw
      if (!skipped.has(node) && /\w[_-]$/.test(start)) prefixes.push(start)
    },
  }).visit(program)
  for (const word of comments.flatMap(({ value }) => /@texts (.+)/.exec(value)?.[1].split(' ') ?? [])) {
    if (!word.endsWith('*')) strings.add(word)
    else if (word !== '*') prefixes.push(word.slice(0, -1))
  }
  const isNamed = (key: string) =>
    strings.has(key) || strings.has(key.replace(variant, '')) || prefixes.some((prefix) => key.startsWith(prefix))
  return Object.fromEntries(Object.entries(all).filter(([key]) => isNamed(key)))
}
