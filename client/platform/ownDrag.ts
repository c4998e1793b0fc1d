let isUnderWay = false

addEventListener('dragstart', () => (isUnderWay = true), true)
// A drag whose source has left the page tells of no end, but pointers move only between drags.
for (const end of ['dragend', 'pointermove']) addEventListener(end, () => (isUnderWay = false), true)

/**
 * Whether what is being dragged, such as a picture, a link or a word, is the page's own. It is no upload: a hand may just
 * have slipped in a click, and the browser knows best how to move a text.
 */
export const isOwnDrag = () => isUnderWay
