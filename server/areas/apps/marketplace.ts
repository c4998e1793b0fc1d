/*
 * Holds the packages on offer, which the endpoints and the sample look up by id. Apart from the
 * imported lunch app they are plain records without commands or `interact`.
 */
import { lunch } from './lunch'
import { letterIcon, officeBundle, type Package } from './packages'

/**
 * Compared as text, 1.10.0 would sort before the sample's installed 1.2.0; compared as numbers it
 * is later.
 */
const standUp: Package = {
  info: {
    id: 'stand-up',
    name: 'Stand-up',
    version: '1.10.0',
    author: {
      name: 'Early Birds',
      homepage: 'https://early-birds.example',
      support: 'https://early-birds.example/help',
    },
    summary: 'Collects everybody’s plans for the day',
    description: 'Asks each member three questions in the morning, and posts the answers in one message.',
    iconFileContent: letterIcon('S', '#1d74f5'),
    categories: ['Productivity', 'Teams'],
    bundledIn: [officeBundle],
  },
}

/**
 * Cannot be enabled until a token is saved: `needs` names that setting, and `applyStatus` looks at
 * its value whenever a status is applied.
 */
const buildWatch: Package = {
  info: {
    id: 'build-watch',
    name: 'Build Watch',
    version: '2.0.1',
    author: { name: 'Green Lights', support: 'help@green-lights.example' },
    summary: 'Tells a room when a build breaks',
    description: 'Follows your build server, and says who fixed the build when it passes again.',
    iconFileContent: letterIcon('B', '#158d65'),
    categories: ['Developer tools'],
  },
  settings: [{ id: 'token', type: 'password', packageValue: '', i18nLabel: 'Token' }],
  needs: 'token',
  languages: { en: { Token: 'Token of the build server' } },
}

/**
 * Has no author, summary or settings, so code that reads a package must allow for their absence.
 */
const worldClock: Package = {
  info: {
    id: 'world-clock',
    name: 'World Clock',
    version: '0.9.0',
    description: 'Shows what time it is for everybody in a room.',
    iconFileContent: letterIcon('W', '#7b4fc9'),
    categories: ['Teams'],
    bundledIn: [officeBundle],
  },
}

/** The latest version of each app on offer. Only Lunch Poll does anything. */
export const marketplace = [lunch, standUp, buildWatch, worldClock]
