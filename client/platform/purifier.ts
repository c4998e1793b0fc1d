import DOMPurify from 'dompurify'

DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  // A page in another window could otherwise lead this one elsewhere.
  if (element.hasAttribute('target')) (element as HTMLAnchorElement).relList?.add('noopener', 'noreferrer')
})

export const purify = (html: string) => DOMPurify.sanitize(html, { ADD_ATTR: ['target'] })
