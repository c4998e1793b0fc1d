/*
 * Shows the notes of the current release on a page of its own. The inner template picks the notes
 * by language and joins them to the headings, and the outer one puts the result into the common
 * page frame.
 */
import { For } from 'solid-js'
import { t } from '../../foundation/language/texts'
import { template } from '../../platform/templates'
import { Page, PageContent } from '../../shell/pages/Page'
import { config } from '../config'
import { primaryLanguage } from '../language'
import './pages.css'
import { releaseDate, releaseNotes } from './releaseNotes'

/**
 * The order here is the order on the page. Each "list" has to be a key of the notes, since setup
 * looks the lines up by it.
 */
const blocks = [
  { list: 'features', emoji: '🎉', shortName: ':tada:', heading: 'NEW_FEATURES' },
  { list: 'improvements', emoji: '✨', shortName: ':sparkles:', heading: 'IMPROVEMENTS' },
  { list: 'bugs', emoji: '🛠', shortName: ':tools:', heading: 'BUG_FIXES' },
] as const

const Release = template('vyloRelease', {
  setup: () => {
    // A browser without a chosen language gets English here and not the usual French. A language
    // without notes falls back as well: "de" finds no entry and ends at releaseNotes.en.
    const notes = releaseNotes[primaryLanguage('en')] ?? releaseNotes.en
    return {
      blocks: blocks.map((block) => ({ ...block, lines: notes[block.list] })).filter(({ lines }) => lines.length > 0),
    }
  },
  view: (release) => (
    <article class="vylo-release">
      <h2>
        {t('Version')} {config.APP_RELEASE || '1.0.0'}{' '}
        <time>
          <bdi>{releaseDate}</bdi>
        </time>
      </h2>
      <For each={release.blocks}>
        {({ emoji, shortName, heading, lines }) => (
          <section>
            <h3>
              <span title={shortName}>{emoji}</span> {t(heading)}
            </h3>
            <ul dir="auto">
              <For each={lines}>{(line) => <li>{line}</li>}</For>
            </ul>
          </section>
        )}
      </For>
    </article>
  ),
})

const About = template('vyloAbout', {
  view: () => (
    <Page title={t('About')}>
      <PageContent>
        <Release />
      </PageContent>
    </Page>
  ),
})

declare module '../../platform/templates' {
  interface Templates {
    vyloAbout: typeof About
  }
}
