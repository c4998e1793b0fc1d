/*
 * Draws the article page from the session in a real browser, then checks the cleaned body, the
 * date and the addresses that the share buttons open. Importing `./ArticleDetail` for its effect
 * registers the template that `Include` finds by name.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { draw } from '../../../../testing/draw'
import { session } from '../../../platform/reactivity'
import { Include } from '../../../platform/templates'
import { config } from '../../config'
import './ArticleDetail'

// Sharing does nothing outside the phone shell and the widget, so the test poses as the widget.
vi.mock('../../device', () => ({ IS_VYLO_WIDGET: true }))

test('the page shows cleaned markup, and shares the address on the blog', async () => {
  // Records the addresses and keeps real windows from opening.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  config.CVP_BLOG_URL = 'https://blog.test'
  config.SHARE_ORIGINS = { Facebook: 'https://f.test', Twitter: 'https://t.test', LinkedIn: 'https://l.test' }
  // There is no `contentState`, so the body is drawn from `content`.
  session.set('article', {
    id: 42,
    url: 'budget-2020',
    title: 'The budget',
    publishedAt: '2020-03-05 14:07:00',
    content: '<p onclick="steal()">Read <a href="javascript:steal()">on</a></p>',
  })
  draw(() => <Include name="articleDetail" />)
  await expect.poll(() => document.querySelector('.article-body p')?.outerHTML).toBe('<p>Read <a>on</a></p>')
  expect(document.body.textContent).toContain('05 March 2020 à 14:07')

  // "Share" comes first, as it unfolds the strip that holds the other three buttons.
  for (const name of ['Share', 'Facebook', 'Twitter', 'LinkedIn']) await page.getByRole('button', { name }).click()
  expect(open.mock.calls.map(([address]) => address)).toEqual([
    'https://f.test/sharer/sharer.php?u=https://blog.test/article/budget-2020/42',
    'https://t.test/intent/tweet?url=https://blog.test/article/budget-2020/42',
    'https://l.test/sharing/share-offsite/?url=https://blog.test/article/budget-2020/42',
  ])
})
