import { ErrorBoundary, type JSX, Show } from 'solid-js'
import { RichText } from './RichText'
import type { NewsArticle } from './records'

/** `fallback` shows the article's `content`. It also stands in for rich text that can't be drawn. */
export const ArticleBody = (props: { article: NewsArticle; fallback: JSX.Element }) => (
  <div class="article-body" dir="auto">
    <Show when={props.article.contentState} fallback={props.fallback}>
      {(content) => (
        <ErrorBoundary fallback={props.fallback}>
          <RichText content={content()} />
        </ErrorBoundary>
      )}
    </Show>
  </div>
)
