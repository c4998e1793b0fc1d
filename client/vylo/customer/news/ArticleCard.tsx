/*
 * Draws an article as a card: cover, title and the people behind it. `ArticleCard` works out the
 * category, publisher and credits from the article, while `Cover` and `Credits` take them as
 * props, so that the article page can reuse both with a choice of its own.
 */
import { For, Show } from 'solid-js'
import { Avatar } from '../../../shell/look/Avatar'
import { organizationName } from '../../organizations'
import { type Credit, coverOf, creditsOf, localName } from './articles'
import type { NewsArticle } from './records'
import './news.css'

/**
 * The name goes to the avatar only when there is no picture to show.
 */
export const Credits = (props: { of: Credit[] }) => (
  <ul class="article__credits">
    <For each={props.of}>
      {({ name, headline, picture }) => (
        <li>
          <Avatar url={picture} username={picture ? undefined : name} />
          <div>
            <b class="pn-line">{name}</b>
            <span class="pn-line">{headline}</span>
          </div>
        </li>
      )}
    </For>
  </ul>
)

/** The picture, with the names of the category and the publisher on it. */
export const Cover = (props: { article: NewsArticle; category?: string; publisher?: string }) => (
  <div class="article__cover">
    <img src={coverOf(props.article)} alt="" loading="lazy" />
    <Show when={props.category}>
      <span class="article__category pn-line" style={{ 'background-color': props.article.category?.colorCode }}>
        {props.category}
      </span>
    </Show>
    <Show when={props.publisher}>
      <span class="article__publisher pn-line" style={{ 'border-color': props.article.category?.colorCode }}>
        {props.publisher}
      </span>
    </Show>
  </div>
)

/**
 * With `onOpen` the title is a button. Without it, as in the dialog that already shows the
 * article, the title is plain text. A missing category or organisation is passed on as undefined,
 * and the cover then leaves out that label.
 */
export const ArticleCard = (props: { article: NewsArticle; onOpen?: () => void }) => (
  <article class="article">
    <Cover
      article={props.article}
      category={props.article.category && localName(props.article.category)}
      publisher={props.article.organization && organizationName(props.article.organization)}
    />
    <h2 class="article__title" dir="auto">
      <Show when={props.onOpen} fallback={props.article.title}>
        <button type="button" onClick={() => props.onOpen?.()}>
          {props.article.title}
        </button>
      </Show>
    </h2>
    <Credits of={creditsOf(props.article)} />
  </article>
)
