import { normalizePath, type Rolldown } from 'vite'

const endsWithAny =
  (...paths: string[]) =>
  (id: string) =>
    paths.some((path) => normalizePath(id).endsWith(`/${path}`))

/** What the sign-in pages share with the chat. Unless listed here, it would make those pages load the whole chat. */
const shared = [
  'client/foundation/icons.ts',
  'client/shell/call.ts',
  'client/shell/forms/Select.tsx',
  'client/shell/widgets/LoadFailed.tsx',
  '@solid-primitives/keyed/dist/index.js',
]

/** Likewise what the organisation layer's steps share with other screens, which must not load the layer. */
const sharedWithVylo = ['client/foundation/users/organizations.ts']
const sharedWithVyloInChat = [
  'client/shell/pages/Page.tsx',
  'client/account/openAccountPage.ts',
  'client/rooms/composer/composerActions.ts',
]

/** What the forms of the sign-in pages are made of. */
const forms = ['createForm.ts', 'Form.tsx', 'PasswordField.tsx', 'SubmitButton.tsx']

/**
 * Each step of the start is one file with all that it imports, and so are the organisation layer's two steps. Left to
 * itself, the bundler cuts out every module that a later screen shares with them, and many small files compress badly.
 * The same goes for the components that later screens share: the third step names every file that a screen needs.
 */
export const codeSplitting: Rolldown.CodeSplittingOptions = {
  groups: [
    { name: 'index', test: endsWithAny('client/index.html', ...shared, ...sharedWithVylo) },
    { name: 'chat', test: endsWithAny('client/chat.ts', ...sharedWithVyloInChat) },
    // Shared by the layer and the encryption, and few users ever see one.
    { name: 'alerts', test: endsWithAny('client/shell/overlays/alerts.tsx') },
    { name: 'after-room', test: endsWithAny('client/afterRoom.ts') },
    { name: 'vylo', test: endsWithAny('client/vylo/register.ts') },
    { name: 'vylo-chat', test: endsWithAny('client/vylo/inChat.ts') },
    { name: 'form', test: endsWithAny(...forms.map((file) => `client/shell/forms/${file}`)) },
    { name: 'fields', test: /\/client\/shell\/forms\/[A-Z]/ },
    { name: 'lists', test: /\/client\/shell\/(lists|widgets|overlays)\// },
  ],
}
