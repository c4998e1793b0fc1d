/*
 * Swaps a drawn text for a font element, as a translating browser would, then changes its source.
 */
import { expect, test } from 'vitest'
import { draw } from '../../testing/draw'
import { flush, ReactiveVar } from './reactivity'
import { updateTranslatedTexts } from './translatedTexts'

test('a text that the browser has translated still follows what it shows', () => {
  // Without this setter, the new title would become a mere property and "Mitglieder" would stay.
  updateTranslatedTexts()
  const title = new ReactiveVar('Members')
  const element = draw(() => <h2>{title.get()}</h2>)
  const translated = Object.assign(document.createElement('font'), { textContent: 'Mitglieder' })
  element.querySelector('h2')!.firstChild!.replaceWith(translated)
  title.set('Threads')
  flush()
  expect(element.textContent).toBe('Threads')
})
