import DOMPurify from 'dompurify'

DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  // Otherwise the opened page could navigate this one through `window.opener`.
  if (element.hasAttribute('target')) (element as HTMLAnchorElement).relList?.add('noopener', 'noreferrer')
})

export const purify = (html: string) => DOMPurify.sanitize(html, { ADD_ATTR: ['target'] })
