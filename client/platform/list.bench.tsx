/*
 * Times a keyed Solid list against direct DOM calls that draw the same 1000 rows. Both draw once
 * into lists of their own and must give the same HTML; then each list is emptied, and the two are
 * handed over as functions that draw, lay out and clear again.
 */
import { Key } from '@solid-primitives/keyed'
import { Show } from 'solid-js'
import { render } from 'solid-js/web'
import { figure, sideBySide } from '../../tools/figures'

/**
 * Every 50th row is own, 20 in all, and every 20th is edited, 50 in all.
 */
const messages = Array.from({ length: 1000 }, (_, index) => ({
  _id: `message${index}`,
  username: `user.${index % 50}`,
  time: `10:${String(index % 60).padStart(2, '0')}`,
  text: `Message number ${index}`,
  isOwn: index % 50 === 0,
  isEdited: index % 20 === 0,
}))

const byKey = (list: HTMLElement) =>
  render(
    () => (
      <Key each={messages} by="_id">
        {(message) => (
          <li class="message" classList={{ own: message().isOwn }} id={message()._id}>
            <button class="user" type="button" data-username={message().username}>
              {message().username}
            </button>
            <time>{message().time}</time>
            <Show when={message().isEdited}>
              <span class="edited">edited</span>
            </Show>
            <div class="body">{message().text}</div>
          </li>
        )}
      </Key>
    ),
    list,
  )

const add = (parent: HTMLElement, tag: string, className: string, text = '') => {
  const element = document.createElement(tag)
  // An empty class would still be written as an attribute, and the comparison of the HTML would
  // fail at `time`.
  if (className) element.className = className
  if (text) element.textContent = text
  return parent.appendChild(element)
}

const byHand = (list: HTMLElement) => {
  for (const message of messages) {
    // Attributes are serialised in the order in which they were set, so they must be set here as
    // in the keyed row.
    const row = add(list, 'li', message.isOwn ? 'message own' : 'message')
    row.id = message._id
    const user = add(row, 'button', 'user', message.username) as HTMLButtonElement
    user.type = 'button'
    user.dataset.username = message.username
    add(row, 'time', '', message.time)
    if (message.isEdited) add(row, 'span', 'edited', 'edited')
    add(row, 'div', 'body', message.text)
  }
}

figure('1,000 message-like rows drawn by keyed list, to hand-written DOM code', 1.5, () => {
  const ours = document.body.appendChild(document.createElement('ul'))
  const theirs = document.body.appendChild(document.createElement('ul'))
  const remove = byKey(ours)
  byHand(theirs)
  if (ours.innerHTML !== theirs.innerHTML) throw new Error('The two draw different rows')
  remove()
  theirs.textContent = ''
  // The measured time includes layout.
  return sideBySide(
    () => {
      const remove = byKey(ours)
      // Reading a box forces the layout now; otherwise the rows would be gone before the browser
      // had laid them out.
      ours.getBoundingClientRect()
      remove()
    },
    () => {
      byHand(theirs)
      theirs.getBoundingClientRect()
      theirs.textContent = ''
    },
  )
})
