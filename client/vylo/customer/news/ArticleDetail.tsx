/*
 * Registers the page "articleDetail", which shows the article found in the session. `setup` reads
 * that article once and hands it to the view; without one the user is sent back to the news tab.
 * The page's header can unfold a strip of networks, and a tap on one of them opens its share page
 * in the system browser with the article's address on the blog.
 */
import { For, Show } from 'solid-js'
import { DateFormat } from '../../../foundation/language/dates'
import { t } from '../../../foundation/language/texts'
import { phoneShell } from '../../../platform/host'
import { Markup } from '../../../platform/markup'
import { ReactiveVar, session } from '../../../platform/reactivity'
import { template, whenDrawn } from '../../../platform/templates'
import { Icon } from '../../../shell/look/Icon'
import { config } from '../../config'
import { IS_VYLO_WIDGET } from '../../device'
import { redirect } from '../../navigation'
import { organizationName } from '../../organizations'
import { openInSystemBrowser } from '../../phone/shell'
import { BackButton } from '../Sheet'
import { ArticleBody } from './ArticleBody'
import { Cover, Credits } from './ArticleCard'
import { credit, fullName } from './articles'
import type { NewsArticle } from './records'
import '../customer.css'

/**
 * `name` is the button's label and also the key under which `SHARE_ORIGINS` can replace `origin`.
 * The paths end where the shared address is appended.
 */
const networks = [
  { name: 'Facebook', origin: 'https://www.facebook.com', path: '/sharer/sharer.php?u=' },
  { name: 'Twitter', origin: 'https://twitter.com', path: '/intent/tweet?url=' },
  { name: 'LinkedIn', origin: 'https://www.linkedin.com', path: '/sharing/share-offsite/?url=' },
]

const share = ({ name, origin, path }: (typeof networks)[number], { url, id }: NewsArticle) => {
  // Sharing goes on only in the phone shell or the widget; elsewhere a tap has no effect.
  if (!phoneShell && !IS_VYLO_WIDGET) return
  // An article with url "budget-2020" and id 42 is shared as the blog's address followed by
  // /article/budget-2020/42.
  openInSystemBrowser(`${config.SHARE_ORIGINS?.[name] ?? origin}${path}${config.CVP_BLOG_URL}/article/${url}/${id}`)
}

const goBack = () => {
  // Set before the redirect, so that the customer page finds the news tab already chosen.
  session.set('currentTab', 'news')
  redirect('customer')
}

/**
 * Only an explicit false hides an author here; one without the flag is shown. `creditsOf`, which
 * serves the cards, asks for a flag that is set.
 */
const authorsOf = ({ author }: NewsArticle) =>
  (author ?? []).filter(({ enableAvatar }) => enableAvatar !== false).map((signer) => credit(signer, fullName(signer)))

const companiesOf = ({ avatars }: NewsArticle) => (avatars ?? []).map((other) => credit(other, other.company))

/**
 * With "T" for the space the text is an ISO date without a zone, which is read as local time, so
 * the hour is shown as it was sent: "2020-03-05 14:07:00" gives "05 March 2020 à 14:07". The
 * brackets keep "à" from being read as part of the pattern.
 */
const dateOf = ({ publishedAt }: NewsArticle) =>
  DateFormat.format(new Date(publishedAt.replace(' ', 'T')), 'DD MMMM YYYY [à] HH:mm')

const Page = (props: { article: NewsArticle }) => {
  const isSharing = new ReactiveVar(false)

  return (
    <div id="the-root" class="container customer article-page">
      <header class="customer-bar">
        <BackButton onClick={goBack} />
        <button
          type="button"
          class="pn-tool"
          aria-label={t('Share')}
          aria-expanded={isSharing.get()}
          onClick={() => isSharing.set(!isSharing.get())}
        >
          <Icon name="share" />
        </button>
      </header>
      <Show when={isSharing.get()}>
        <div class="customer-strip">
          <For each={networks}>
            {(network) => (
              <button type="button" class="customer-chip" onClick={() => share(network, props.article)}>
                {network.name}
              </button>
            )}
          </For>
        </div>
      </Show>
      <main class="customer-sheet__body">
        <Cover article={props.article} category={props.article.category?.nameFr} />
        <p class="customer-heading">{props.article.organization && organizationName(props.article.organization)}</p>
        <Credits of={[...authorsOf(props.article), ...companiesOf(props.article)]} />
        <p class="customer-heading">{dateOf(props.article)}</p>
        <Credits of={companiesOf(props.article)} />
        <h1 class="article__title" dir="auto">
          {props.article.title}
        </h1>
        <ArticleBody article={props.article} fallback={<Markup html={props.article.content} />} />
      </main>
    </div>
  )
}

const ArticleDetail = template('articleDetail', {
  setup: () => {
    const article = session.get('article')
    // `goBack` is handed to `whenDrawn` and not called during setup.
    if (!article) whenDrawn(goBack)
    return { article }
  },
  // Draws nothing without an article, since `Page` reads its fields unconditionally.
  view: ({ article }) => article && <Page article={article} />,
})

declare module '../../../platform/templates' {
  interface Templates {
    articleDetail: typeof ArticleDetail
  }
}
