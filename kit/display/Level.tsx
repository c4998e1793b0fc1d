/*
 * Makes a `nav` box and its item, which is also `Level.Item`.
 */
import { Box } from '../box/Box'

export const LevelItem = Box.extend('pnx-level__item')
export const Level = Object.assign(Box.extend('pnx-level', 'nav'), { Item: LevelItem })
