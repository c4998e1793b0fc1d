/*
 * Decides where a tapped article is shown: in the system browser, or in a sheet over the current
 * page. `createArticleOpener` keeps the opened article in one variable, which `openArticle` sets
 * and `dialog` draws, so the caller must place `dialog` in its own markup.
 */
import { Show } from 'solid-js'
import { isDesktop, phoneShell } from '../../../platform/host'
import { safeAddress } from '../../../platform/markup'
import { ReactiveVar } from '../../../platform/reactivity'
import { IS_VYLO_WIDGET } from '../../device'
import { openInSystemBrowser } from '../../phone/shell'
import { Sheet } from '../Sheet'
import { ArticleBody } from './ArticleBody'
import { ArticleCard } from './ArticleCard'
import type { NewsArticle } from './records'

/**
 * `content` is drawn as text here, so any tags in it would show as characters; the article page
 * passes it through `Markup`.
 */
const ArticleModal = (props: { article: NewsArticle; onClosed: () => void }) => (
  <Sheet label="Article Modal" onClosed={props.onClosed}>
    <ArticleCard article={props.article} />
    <ArticleBody article={props.article} fallback={<p>{props.article.content}</p>} />
  </Sheet>
)

/** Opens articles in `dialog`, which the caller draws. Those of other sites open outside, except in a phone's browser. */
export const createArticleOpener = () => {
  // Closing sets this back to undefined, so the same article can be opened again.
  const opened = new ReactiveVar<NewsArticle | undefined>(undefined)

  return {
    openArticle(article: NewsArticle) {
      // An external article whose address `safeAddress` doesn't accept falls through to the sheet.
      const address = article.isExternal && safeAddress(article.externalUrl)
      if (address && (phoneShell || IS_VYLO_WIDGET || isDesktop)) openInSystemBrowser(address)
      else opened.set(article)
    },

    dialog: (
      <Show when={opened.get()} keyed>
        {(article) => <ArticleModal article={article} onClosed={() => opened.set(undefined)} />}
      </Show>
    ),
  }
}
