/*
 * Draws the poll, as blocks for the chat message and as a dialog for making a new one. Both
 * functions start from a fresh builder, append blocks in the order they are to appear, and leave
 * the poll itself unchanged. The action ids and button values given here are what the app's
 * handlers compare and read, so the two have to change together.
 */
import { BlockBuilder } from '../../../client/apps/blocks/BlockBuilder'
import { BlockElementType, ButtonStyle, type View } from '../../../client/apps/blocks/model'
import { letterIcon, svgAddress } from './packages'

export const lunchId = 'lunch-poll'
export const lunchIcon = letterIcon('L', '#d9730d')

export interface Poll {
  question: string
  choices: string[]
  day?: string
  meetingPoint?: string
  diets?: string[]
  /** The choice of each voter, by username. */
  votes: Map<string, string>
  closed?: boolean
}

/**
 * Four circles 160 apart: with a radius of 48, the outer ones end 72 from the edges (120 - 48, and
 * 720 - 648).
 */
const table = svgAddress(
  '<svg xmlns="http://www.w3.org/2000/svg" width="720" height="160"><rect width="720" height="160" fill="#fdebd3"/>' +
    [120, 280, 440, 600].map((x) => `<circle cx="${x}" cy="80" r="48" fill="#fff" stroke="#d9730d"/>`).join('') +
    '</svg>',
)

const start = () => {
  const blocks = new BlockBuilder(lunchId)
  // Called later without the builder in front, so it must work however `this` is set.
  const text = blocks.newPlainTextObject
  const options = (...values: string[]) => values.map((value) => ({ value, text: text(value) }))
  const button = (actionId: string, label: string, more = {}) =>
    blocks.newButtonElement({ actionId, text: text(label), ...more })
  return { blocks, text, markdown: blocks.newMarkdownTextObject, options, button }
}

export const pollBlocks = ({ question, choices, day, meetingPoint, diets, votes, closed }: Poll) => {
  const { blocks, text, markdown, options, button } = start()
  blocks.addImageBlock({ blockId: 'picture', imageUrl: table, altText: 'A table laid for four' })
  // Day and diets share one field; the trim removes the space that an empty day leaves.
  blocks.addSectionBlock({
    text: markdown(`*${question}*`),
    fields: [markdown(`_Meet at:_ ${meetingPoint ?? 'Reception'}`), text([day, ...(diets ?? [])].join(' ').trim())],
    accessory: blocks.newOverflowMenuElement({ actionId: 'menu', options: options(closed ? 'Reopen' : 'Close poll') }),
  })
  blocks.addDividerBlock()
  for (const choice of choices) {
    // Votes are matched by the choice's text, which is also the button's value: dee and eve on
    // Pizzeria give `Pizzeria (dee, eve)`.
    const voters = [...votes].filter(([, chosen]) => chosen === choice).map(([username]) => username)
    blocks.addSectionBlock({
      text: text(voters.length > 0 ? `${choice} (${voters.join(', ')})` : choice),
      accessory: closed ? undefined : button('vote', 'Vote', { value: choice }),
    })
  }
  blocks.addActionsBlock({
    elements: [
      button('new', 'New poll', { style: ButtonStyle.PRIMARY }),
      button('withdraw', 'Withdraw my vote', { style: ButtonStyle.DANGER }),
    ],
  })
  const state = `${votes.size} voted${closed ? ', closed' : ''}`
  blocks.addContextBlock({ elements: [blocks.newImageElement({ imageUrl: lunchIcon, altText: '' }), text(state)] })
  return blocks.getBlocks()
}

/** The dialog for a new poll. Its id is that of the room. */
export const pollView = (rid: string, choiceCount = 2): View => {
  const { blocks, text, options, button } = start()
  // Block id and action id have to be equal, because submitting looks up each answer by one name
  // twice.
  const input = (label: string, element: ReturnType<typeof button>) =>
    blocks.addInputBlock({ blockId: element.actionId, label: text(label), element })

  input('Question', blocks.newPlainTextInputElement({ actionId: 'question', placeholder: text('Where shall we eat?') }))
  for (let number = 1; number <= choiceCount; number++) {
    // Places after the second start out filled, so an added one counts as a choice unless it is
    // cleared.
    const initialValue = number > 2 ? 'Anywhere' : undefined
    input(`Place ${number}`, blocks.newPlainTextInputElement({ actionId: `choice-${number}`, initialValue }))
  }
  // Carries the next count, `3` for a dialog with two places; the click then has the dialog built
  // anew with that many.
  blocks.addActionsBlock({ elements: [button('add', 'Add a place', { value: String(choiceCount + 1) })] })
  input('Day', { type: BlockElementType.DATE_PICKER, actionId: 'day' })
  const points = options('Reception', 'Car park', 'There')
  input('Meet at', blocks.newStaticSelectElement({ actionId: 'point', options: points, initialValue: 'Reception' }))
  const diets = options('Vegetarian', 'Vegan', 'Gluten-free')
  input('Diets', blocks.newMultiStaticElement({ actionId: 'diets', options: diets, placeholder: text('Any') }))
  // The `choice-` prefix makes submitting gather this field along with the numbered places.
  input('More places, one a line', blocks.newPlainTextInputElement({ actionId: 'choice-more', multiline: true }))

  return {
    id: rid,
    title: text('New lunch poll'),
    blocks: blocks.getBlocks(),
    close: button('close', 'Cancel'),
    submit: button('submit', 'Post poll'),
  }
}
