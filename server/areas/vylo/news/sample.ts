/*
 * Builds the news that the platform offers: categories, tags, themes and one entry per headline. A
 * headline line carries the numbers that tie it to a community, category and tag, and
 * sampleEntries turns these into an article plus the fields used for filtering. Ids are derived
 * from positions in the lists, so reordering a list changes what the numbers in the headlines
 * refer to. Which articles lack a picture or lead elsewhere follows from the position too, so that
 * each variant occurs.
 */
import type {
  Author,
  ContentState,
  NewsArticle,
  NewsCategory,
  NewsTag,
} from '../../../../client/vylo/customer/news/records'
import { ago, day } from '../../../sample/time'
import { communities } from '../customers'

/**
 * Takes the names in the order English, French, Dutch. Ids start at 1, so 'VAT/TVA/Btw' at index 1
 * becomes tag 2.
 */
const named = (names: string, index: number): NewsTag => {
  const [nameEn, nameFr, nameNl] = names.split('/')
  return { id: index + 1, nameEn, nameFr, nameNl }
}

/**
 * Matched to the categories by position, so a new category needs a colour here.
 */
const colours = ['#1966d8', '#0b7f59', '#8a3fb8', '#b4480b', '#c8213a']

export const categories: NewsCategory[] = [
  'Tax/Fiscalité/Fiscaliteit',
  'Finance/Finances/Financiën',
  'Staff/Personnel/Personeel',
  'Law/Droit/Recht',
  'Growth/Croissance/Groei',
].map((names, index) => ({ ...named(names, index), colorCode: colours[index] }))

export const tags = [
  'Deadlines/Échéances/Termijnen',
  'VAT/TVA/Btw',
  'Invoices/Factures/Facturen',
  'Grants/Subsides/Subsidies',
  'Hiring/Embauche/Aanwerving',
  'Premises/Locaux/Panden',
  'Energy/Énergie/Energie',
].map(named)

/**
 * Community 1 gets themes 10, 11 and 12. Ids stay distinct as long as a community has at most ten
 * titles; sampleEntries uses the same formula.
 */
export const themes = communities.flatMap(({ id: communityId }) =>
  ['Starting out', 'Day to day', 'Looking ahead'].map((title, index) => ({
    id: communityId * 10 + index,
    title,
    communityId,
  })),
)

/** Newest first: language, community, category, tag and title. */
const headlines = `en 1 1 1 Five things to settle before the year ends
en 1 2 3 How to get your invoices paid ten days sooner
en 1 3 5 Your first employee: what it really costs
en 2 5 6 A market stall or a second shop?
en 1 4 6 Read these three clauses before you sign a lease
en 1 1 2 Electronic invoicing and VAT: are you ready?
fr 1 1 2 TVA : ce qui change au premier janvier
en 3 2 7 Solar panels on a rented roof
en 1 5 4 Grants that small firms forget to claim
en 1 2 1 A cash plan on a single page
nl 1 3 5 Een student aanwerven in vijf stappen
en 1 1 7 The electric van: expense or investment?
en 1 3 1 Planning holidays in a team of four
en 2 1 2 Eat in or take away: which VAT rate applies?
en 1 4 3 What your terms of sale must say
en 1 5 3 Raising prices without losing customers
fr 1 2 3 Factures impayées : les bons réflexes
en 1 2 4 What the bank looks for in your accounts
en 3 5 4 Support for insulating your workshop
en 1 1 6 Working from home: what you may deduct
en 1 3 5 Students, interns and extra hands
nl 1 1 1 Voorafbetalingen: de data op een rij
en 1 4 1 How long to keep which papers
en 2 3 5 Night work in the bakery: the rules
en 1 5 6 When is it time for larger premises?
en 1 2 7 Fixed or variable: choosing an energy contract
fr 1 4 6 Renouveler son bail commercial
en 1 1 1 Advance tax payments, explained
en 1 4 5 Sole trader or company?
en 3 1 7 The deduction for saving energy
en 1 5 4 Taking over a business, step by step
en 1 2 3 Reading your balance sheet in ten minutes`.split('\n')

const authors: Author[] = [
  { firstName: 'Ann', lastName: 'Adams', avatar: 'pictures/AA.svg', signature: { head: 'Chartered accountant' } },
  { firstName: 'Ben', lastName: 'Brook', signature: { head: 'Tax adviser' } },
  { firstName: 'Dee', lastName: 'Diaz', avatar: 'pictures/DD.svg', signature: { head: 'Lawyer' } },
].map((author, index) => ({ ...author, id: index + 1, enableAvatar: true, priority: index }))

const lawFirm = { id: 9, company: 'Cole Legal', headline: 'Business law', avatar: 'pictures/CL.svg' }

const opening =
  'Start early. Most owners leave this to the last week, when every choice has already been made for them.'

/**
 * The keys in entityRanges refer to entityMap: 0 is the link on the word "checklist" (offset 4,
 * length 9), 1 the image on the single space of the atomic block. Changing a text means counting
 * its offsets again. The image adds 100 to the id, which makes it differ from the article's own
 * cover: 832 draws the chart, 932 the street.
 */
const body = (platformUrl: string, id: number): ContentState => ({
  blocks: [
    { type: 'unstyled', text: opening, inlineStyleRanges: [{ offset: 0, length: 12, style: 'BOLD' }] },
    { type: 'header-two', text: 'Where to begin' },
    { type: 'unordered-list-item', text: 'Gather the figures of the last twelve months.' },
    { type: 'unordered-list-item', text: 'Write down the dates that you cannot move.' },
    { type: 'unordered-list-item', text: 'Ask your adviser before you sign anything.' },
    { type: 'atomic', text: ' ', entityRanges: [{ offset: 0, length: 1, key: 1 }] },
    { type: 'blockquote', text: 'An hour in time saves a week of letters afterwards.' },
    { type: 'unstyled', text: 'Our checklist takes you through it.', entityRanges: [{ offset: 4, length: 9, key: 0 }] },
  ],
  entityMap: {
    0: { type: 'LINK', data: { url: platformUrl } },
    1: { type: 'IMAGE', data: { src: `${platformUrl}/covers/${id + 100}.svg`, alignment: 'center', width: 100 } },
  },
})

/** An article, with what the platform finds it by. */
interface Entry {
  article: NewsArticle
  language: string
  communityId: number
  themeId: number
  tagId: number
}

export const sampleEntries = (platformUrl: string) =>
  headlines.map((line, index): Entry => {
    // splice takes the three numbers out of words, so only the title is left for the title and url
    // below.
    const [language, ...words] = line.split(' ')
    const [communityId, categoryId, tagId] = words.splice(0, 3).map(Number)
    // With 32 headlines the ids fall from 832 to 801, so the first line has the highest id.
    // importCVPLastNews relies on that order.
    const id = 800 + headlines.length - index
    // True at index 8, 17 and 26. Such an article has an externalUrl in place of a contentState.
    const isExternal = index % 9 === 8
    const article: NewsArticle = {
      id,
      title: words.join(' '),
      url: words
        .join('-')
        .toLowerCase()
        .replace(/[^\w-]/g, ''),
      ...(index % 7 !== 5 && { main_media: { webPath: `covers/${id}.svg` } }),
      category: categories[categoryId - 1],
      organization: { name: communities[communityId - 1].name! },
      publishedAt: ago(index * 3 * day)
        .toISOString()
        .slice(0, 19)
        .replace('T', ' '),
      author: [authors[index % authors.length]],
      avatars: categoryId === 4 ? [lawFirm] : [],
      isExternal,
      content: opening,
      ...(isExternal ? { externalUrl: platformUrl } : { contentState: body(platformUrl, id) }),
    }
    // The theme comes from the position, not from the headline: index 4 in community 1 gets theme
    // 11.
    return { article, language, communityId, themeId: communityId * 10 + (index % 3), tagId }
  })
