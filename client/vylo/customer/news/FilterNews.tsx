/*
 * Lets the user choose languages, one category and any number of tags for the news. The template
 * starts from the filter in force and keeps the choices in variables of its own; `onFilter` hears
 * of them only when the user taps the button at the end. Categories and tags share one picker,
 * which differs only in how it finds its options: categories are loaded once and searched here,
 * tags are searched by the server.
 */
import { Key } from '@solid-primitives/keyed'
import { For, Show } from 'solid-js'
import { passing, record, title } from '../../../foundation/data/checks'
import { t } from '../../../foundation/language/texts'
import { ReactiveVar } from '../../../platform/reactivity'
import { realtime } from '../../../platform/realtime'
import { template } from '../../../platform/templates'
import { Icon } from '../../../shell/look/Icon'
import { primaryLanguage } from '../../language'
import { fetched } from '../fetched'
import { SearchBox } from '../SearchBox'
import { localName } from './articles'
import type { Filter } from './feed'
import type { NewsCategory, NewsTag } from './records'

const languageNames = Object.entries({ fr: 'Fr', nl: 'Nl', en: 'En' })

/**
 * Serves the categories too, as both are shown by the same three names.
 */
const checkTag = record<NewsTag>([[title, 'nameFr', 'nameNl', 'nameEn']], ['id'])

/**
 * Outlives the dialog, so later openings need no request.
 */
let categories: NewsCategory[] | undefined

const findCategories = async (text: string) => {
  // A failed request assigns nothing, so the next search asks again.
  categories ??= passing(checkTag, (await realtime.call('getCategories', primaryLanguage())).data?.data ?? [])
  // "spo" finds "Sport", and an empty text finds every category.
  return categories.filter((category) => localName(category).toLowerCase().includes(text.toLowerCase()))
}

/**
 * Each dialog has a map of its own, in which a text that was typed before finds its tags without a
 * new request.
 */
const createTagFinder = () => {
  const known = new Map<string, NewsTag[]>()
  return async (text: string) => {
    const tags = known.get(text) ?? (await realtime.call('getTags', primaryLanguage(), text)).data?.data
    // An answer without a list is stored as an empty one, so the lookup below can't come out
    // undefined.
    known.set(text, passing(checkTag, tags ?? []))
    return known.get(text)!
  }
}

interface PickerProps {
  label: string
  find: (text: string) => Promise<NewsTag[]>
  chosen: NewsTag[]
  onToggle: (option: NewsTag) => void
}

/** A search field over options to tap. The chosen ones stay in view, whatever is typed. */
const Picker = (props: PickerProps) => {
  const text = new ReactiveVar('')
  const found = fetched(
    () => text.get(),
    (text) => props.find(text),
    [],
  )
  // Chosen options that the search didn't find come first. Those it did find are left to the
  // second list, so that no id occurs twice: 3 and 5 chosen with 5 and 8 found gives 3, 5, 8.
  // Until an answer is there, only the chosen ones are listed.
  const options = () => [
    ...props.chosen.filter(({ id }) => !found()?.some((option) => option.id === id)),
    ...(found() ?? []),
  ]

  return (
    <fieldset aria-label={props.label}>
      <SearchBox placeholder={props.label} onInput={(typed) => text.set(typed)} />
      <div class="news-filter__options">
        <Key each={options()} by="id">
          {(option) => (
            <button
              type="button"
              class="customer-chip"
              aria-pressed={props.chosen.some(({ id }) => id === option().id)}
              onClick={() => props.onToggle(option())}
            >
              {localName(option())}
            </button>
          )}
        </Key>
        <Show when={!found()?.length}>
          <p role="status">{found() ? t('No_results_found') : t('Loading...')}</p>
        </Show>
      </div>
    </fieldset>
  )
}

export const FilterNews = template('filterNews', {
  setup: (data: { stateFilter: Filter; onFilter: (filter: Filter) => void }) => {
    // The toggles set new arrays and don't change these in place, so the caller's filter stays as
    // it was if the dialog is closed without `done`.
    const languages = new ReactiveVar(data.stateFilter.languages)
    const category = new ReactiveVar(data.stateFilter.category)
    const tags = new ReactiveVar(data.stateFilter.tags)

    return {
      hasLanguage: (code: string) => languages.get().includes(code),
      // The picker wants a list: no category gives an empty one, a category gives a list of one.
      categories: () => [category.get() ?? []].flat(),
      tags: () => tags.get(),
      findTags: createTagFinder(),

      toggleLanguage(code: string) {
        const chosen = languages.get()
        // At least one language stays chosen. From fr and nl a tap on nl leaves fr, and a further
        // tap on fr changes nothing.
        if (!chosen.includes(code)) languages.set([...chosen, code])
        else if (chosen.length > 1) languages.set(chosen.filter((other) => other !== code))
      },

      // Tapping another category replaces the chosen one; tapping the same one clears it.
      toggleCategory: (option: NewsCategory) => category.set(option.id === category.get()?.id ? undefined : option),

      toggleTag(tag: NewsTag) {
        // If leaving out the tag made the list shorter, it was chosen and is now off. Otherwise it
        // is added at the end.
        const others = tags.get().filter(({ id }) => id !== tag.id)
        tags.set(others.length < tags.get().length ? others : [...others, tag])
      },

      done() {
        // `category` is named even when it is undefined, so a cleared category is reported too.
        data.onFilter({ category: category.get(), tags: tags.get(), languages: languages.get() })
      },
    }
  },
  view: (filter) => (
    <div class="news-filter">
      <h2>
        <Icon name="filter" /> {t('FILTER_YOUR_SEARCH')}
      </h2>
      <fieldset class="news-filter__languages" aria-label={t('Language')}>
        <For each={languageNames}>
          {([code, name]) => (
            <button
              type="button"
              class="customer-chip"
              aria-pressed={filter.hasLanguage(code)}
              onClick={() => filter.toggleLanguage(code)}
            >
              {name}
            </button>
          )}
        </For>
      </fieldset>
      <Picker
        label={t('CATEGORY')}
        find={findCategories}
        chosen={filter.categories()}
        onToggle={filter.toggleCategory}
      />
      <Picker label={t('TAGS')} find={filter.findTags} chosen={filter.tags()} onToggle={filter.toggleTag} />
      <button type="button" class="pn-button pn-button--primary" onClick={filter.done}>
        {t('DONE')}
      </button>
    </div>
  ),
})
