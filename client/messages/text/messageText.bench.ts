/*
 * Measures rendering and drawing 1,000 chat messages against assigning the same finished markup
 * through innerHTML. Settings and emoji are made ready first, so that loading stays out of the
 * comparison.
 */
import { createRoot } from 'solid-js'
import talk from '../../../server/sample/general.txt?raw'
import { messageSettings } from '../../../testing/messageSettings'
import { figure, sideBySide } from '../../../tools/figures'
import { emoji } from '../../foundation/chat/emoji'
import { settings } from '../../foundation/settings'
import { filledWith } from '../../platform/markup'
import { flush } from '../../platform/reactivity'
import { renderMessageBody, startMessageTexts } from './renderChain'

/**
 * Drops separator lines and indented lines that begin with ":" or "<", then cuts at each speaker's
 * "name: ". The first piece precedes any speaker.
 */
const spoken = talk
  .replace(/^ {2}[:<].*\n|^===\n/gm, '')
  .split(/^(?:re )?\w+: /m)
  .slice(1)
/**
 * Starts over from the first text when the talk runs out.
 */
const messages = Array.from({ length: 1000 }, (_, index) => ({ msg: spoken[index % spoken.length].trim() }))

figure('1,000 real texts made into markup and drawn, to setting that markup by innerHTML', 3.5, async () => {
  for (const [key, value] of Object.entries(messageSettings)) settings.dict.set(key, value)
  startMessageTexts()
  while (!emoji.list[':tada:']) await new Promise((resolve) => setTimeout(resolve, 10))
  flush()
  // Rendered ahead, so the innerHTML side only assigns strings.
  const finished = messages.map((message) => renderMessageBody(message).html)
  const places = finished.map(() => document.body.appendChild(document.createElement('div')))
  return sideBySide(
    () =>
      createRoot((end) => {
        for (const [index, place] of places.entries()) filledWith(() => renderMessageBody(messages[index]))(place)
        // Disposes of the reactive root, so computations don't pile up between runs.
        end()
      }),
    () => {
      // biome-ignore lint/plugin: this is what the gate is measured against
      for (const [index, place] of places.entries()) place.innerHTML = finished[index]
    },
  )
})
