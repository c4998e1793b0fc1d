/*
 * Draws real forms in the browser and checks what becomes of an edit while its record loads,
 * changes, is saved or is left. `drawForm` mounts some fields and hands out the form's state,
 * `drawRoom` does so with two texts, and `drawRooms` opens and closes one form per room, so that
 * texts can wait between visits. Setting a `ReactiveVar` plays the part of other users, and a
 * promise from `later` keeps a save under way until the test settles it.
 */
import { type JSX, Show } from 'solid-js'
import { afterEach, expect, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { draw } from '../../../testing/draw'
import { ReactiveVar } from '../../platform/reactivity'
import { RealtimeError, realtime } from '../../platform/realtime'
import { call } from '../call'
import { toast } from '../overlays/toasts'
import { Checkbox } from './Checkbox'
import { createForm, FieldError, type FormState } from './createForm'
import { FileField } from './FileField'
import { Form } from './Form'
import { NumberField } from './NumberField'
import { RadioGroup } from './RadioGroup'
import { SaveBar } from './SaveBar'
import { Select } from './Select'
import { Slider } from './Slider'
import { SwitchField } from './SwitchField'
import { TextArea } from './TextArea'
import { TextField } from './TextField'

// `toast` and `realtime` are shared between tests, so a spy left on them would answer in the next
// one too.
afterEach(() => vi.restoreAllMocks())

type Options<Values extends object> = Parameters<typeof createForm<Values>>[0]

const drawForm = <Values extends object>(
  options: Options<Values>,
  fields: (form: FormState<Values>) => JSX.Element,
) => {
  let form!: FormState<Values>
  draw(() => {
    form = createForm(options)
    return (
      <Form form={form}>
        {fields(form)}
        <SaveBar form={form} onCancel={() => {}} withReset />
      </Form>
    )
  })
  return form
}

const room = { name: 'general', topic: 'Tea' }

/**
 * `options` comes last, so a test replaces only what it is about. The default `load` returns no
 * promise, so the form is filled from the start.
 */
const drawRoom = (options: Partial<Options<typeof room>>) =>
  drawForm({ load: () => room, save: () => {}, ...options }, (form) => (
    <>
      <TextField label="Name" filter={(text) => text.replaceAll('!', '')} {...form.field('name')} />
      <TextArea label="Topic" {...form.field('topic')} />
    </>
  ))

const later = <T = void>() => {
  let resolve!: (value: T) => void
  const promise = new Promise<T>((settle) => (resolve = settle))
  return { promise, resolve }
}

const name = page.getByLabelText('Name')
const topic = page.getByLabelText('Topic')
const button = (name: string) => page.getByRole('button', { name })

test('a field leaves what an input method composes alone until it is finished', async () => {
  const form = drawRoom({})
  await name.fill('')
  // After the last step the field shows the raw 'T!e' while the form still has 'T'. `insertText`
  // ends the composition, and then the filter makes 'Te' of it in both.
  for (const text of ['T', 'T!', 'T!e']) {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  }
  await expect.element(name).toHaveValue('T!e')
  expect(form.values().name).toBe('T')
  await cdp().send('Input.insertText', { text: 'T!e' })
  await expect.element(name).toHaveValue('Te')
  expect(form.values().name).toBe('Te')
})

test('nothing is saved before the form has loaded, and a failed load can be retried', async () => {
  const save = vi.fn()
  const load = vi.fn().mockRejectedValueOnce(new Error('Too busy')).mockResolvedValue(room)
  const form = drawRoom({ load, save })
  await expect.element(page.getByRole('alert')).toHaveTextContent('Too busy')
  // Nothing is stored yet, so `send` returns early. It doesn't look for changes, though, so the
  // Enter in the unchanged form below has to be stopped before it gets there.
  await form.submit()
  await button('Retry').click()
  await expect.element(name).toHaveValue('general')
  await userEvent.type(name, '{Enter}')
  await expect.element(button('Save')).toBeDisabled()
  expect(save).not.toHaveBeenCalled()
})

test.each(['general', 'lobby-2'])('"%s", typed during a save, is kept and still counts as changed', async (typed) => {
  const answer = later()
  const save = vi.fn(() => answer.promise)
  drawRoom({ save })
  await name.fill('lobby')
  await userEvent.keyboard('{Enter}{Enter}')
  // 'general' is the hard case, as it equals the stored name. `set` drops such an edit, but not
  // during a save: once 'lobby' is stored, 'general' is a change again. Dropped too early, it
  // would let the field jump to 'lobby'.
  await name.fill(typed)
  answer.resolve()
  await button('Save').click()
  expect(save.mock.calls).toEqual([
    [{ ...room, name: 'lobby' }, { name: 'lobby' }],
    [{ ...room, name: typed }, { name: typed }],
  ])
  await expect.element(button('Save')).toBeDisabled()
})

test('untouched fields follow what is stored, and so do saved ones', async () => {
  const stored = new ReactiveVar(room)
  // Plays a server that stores the name in lower case and sends it out before the save has ended.
  // Edits aren't rebased during a save, so the field keeps 'Lobby' until then.
  const save = async () => {
    stored.set({ ...stored.get(), name: 'lobby' })
    await expect.element(name).toHaveValue('Lobby')
  }
  drawRoom({ load: () => stored.get(), save })
  await name.fill('Lobby')
  stored.set({ name: 'hall', topic: 'Coffee' })
  await expect.element(topic).toHaveValue('Coffee')
  await button('Save').click()
  await expect.element(name).toHaveValue('lobby')
})

test('a save lays the edits over the record as it is by then, which others may have changed', async () => {
  const load = vi.fn().mockResolvedValueOnce({ ...room, tags: ['red', 'blue'] })
  const save = vi.fn()
  const form = drawForm<typeof room & { tags: string[] }>({ load, save }, (form) => (
    <>
      <TextField label="Name" {...form.field('name')} />
      <TextArea label="Topic" {...form.field('topic')} />
    </>
  ))
  await name.fill('lobby')
  // A list is merged by what the edit did to it. This one took out red and added green; done to
  // the red, blue and white that the save finds on loading again, that gives blue, white, green.
  form.set('tags', ['blue', 'green'])
  load.mockResolvedValue({ name: 'hall', topic: 'Coffee', tags: ['red', 'blue', 'white'] })
  await button('Save').click()
  await expect.element(topic).toHaveValue('Coffee')
  await expect.element(name).toHaveValue('lobby')
  expect(save.mock.lastCall?.[0]).toEqual({ name: 'lobby', topic: 'Coffee', tags: ['blue', 'white', 'green'] })
})

test('another record starts afresh, whatever the late save of the last one does', async () => {
  const id = new ReactiveVar('general')
  const answer = later()
  const onSaved = vi.fn()
  // `id` is read before the async function could give way, so the form's autorun sees it and loads
  // again when it changes.
  const form = drawRoom({ load: async () => ({ ...room, name: id.get() }), save: () => answer.promise, onSaved })
  await topic.fill('Coffee')
  const saved = form.submit()
  id.set('hall')
  await expect.element(name).toHaveValue('hall')
  answer.resolve()
  // `send` now finds that `shown` is another object than when it started, so it leaves the stored
  // values alone and doesn't return true, which `onSaved` depends on.
  await saved
  expect(form.values()).toEqual({ name: 'hall', topic: 'Tea' })
  expect(onSaved).not.toHaveBeenCalled()
})

const muted = page.getByLabelText('Muted')
const password = page.getByLabelText('Password')
/**
 * `dispatchEvent` returns false once a listener has called `preventDefault`, which is how a page
 * asks for confirmation.
 */
const isAskedBeforeTheEnd = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }))

const fullRoom = { ...room, muted: false, password: '' }

/** A page that shows the form of one room at a time, or none. */
const drawRooms = (options: Partial<Options<typeof fullRoom>> = {}) => {
  const open = new ReactiveVar<string | undefined>('general')
  draw(() => (
    <Show when={open.get()} keyed>
      {(id) => {
        // `keyed` builds a new form for each id, and disposing of the old one makes it keep its
        // texts under the title and id from `keptAs`. The default record is the same for each
        // room.
        const form = createForm({ load: () => fullRoom, keptAs: () => ['Room_Info', id], save: () => {}, ...options })
        return (
          <Form form={form}>
            <TextField label="Name" {...form.field('name')} />
            <TextArea label="Topic" {...form.field('topic')} />
            <SwitchField label="Muted" {...form.field('muted')} />
            <TextField type="password" label="Password" {...form.field('password')} />
            <SaveBar form={form} onCancel={() => open.set(undefined)} />
          </Form>
        )
      }}
    </Show>
  ))
  return async (id?: string) => {
    open.set(id)
    if (id) await expect.element(name).toBeVisible()
    else await expect.element(name).not.toBeInTheDocument()
  }
}

test('a text waits for the next visit to the same record until it is dropped, unlike a switch or a password', async () => {
  const visit = drawRooms({ load: async () => fullRoom })
  await name.fill('lobby')
  await muted.click()
  await password.fill('thought better of')
  await visit('hall')
  await expect.element(name).toHaveValue('general')
  expect(isAskedBeforeTheEnd()).toBe(true)
  await visit('general')
  await expect.element(name).toHaveValue('lobby')
  await expect.element(muted).not.toBeChecked()
  await expect.element(password).toHaveValue('')
  // A visit takes the texts out of the store, and leaving puts back what is left of them. After
  // Reset that is nothing.
  await button('Reset').click()
  await expect.element(name).toHaveValue('general')
  expect(isAskedBeforeTheEnd()).toBe(false)

  await name.fill('lobby')
  await button('Cancel').click()
  await visit('general')
  await expect.element(name).toHaveValue('general')
})

test.each(['while the form is open', 'once it is left'])(
  'what others save in place of a text %s is shown at the next visit, and the text offered',
  async (moment) => {
    const stored = new ReactiveVar(fullRoom)
    const save = vi.fn()
    const visit = drawRooms({ load: () => stored.get(), save })
    const saveAsOthers = () => stored.set({ ...fullRoom, topic: 'Fire drill at 3 pm' })
    await name.fill('lobby')
    await topic.fill('Coffee')
    // Either way 'Coffee' was typed over 'Tea' and the next visit finds something else stored. An
    // open form doesn't take the text away from the user; it is set aside when the form is opened
    // again.
    if (moment === 'while the form is open') saveAsOthers()
    await expect.element(topic).toHaveValue('Coffee')
    await visit()
    saveAsOthers()
    // Leaving keeps the hidden text along with the shown ones; otherwise the second visit would no
    // longer have it to offer.
    for (const _ of ['a first', 'a second visit']) {
      await visit('general')
      await expect.element(name).toHaveValue('lobby')
      await expect.element(topic).toHaveValue('Fire drill at 3 pm')
      await visit()
    }
    await visit('general')
    await button('Save').click()
    // From here 'Coffee' counts as typed over the fire drill, so the next visit finds the stored
    // topic unchanged and shows the text.
    await button('Show my text').click()
    await expect.element(topic).toHaveValue('Coffee')
    await visit()
    await visit('general')
    await expect.element(topic).toHaveValue('Coffee')
    await button('Save').click()
    expect(save.mock.calls.map(([, changes]) => changes)).toEqual([{ name: 'lobby' }, { topic: 'Coffee' }])
    await visit('hall')
    expect(isAskedBeforeTheEnd()).toBe(false)
  },
)

test('edits stay with their record, also with one that gets its id by being saved', async () => {
  const id = new ReactiveVar<string | undefined>(undefined)
  const names = new Map([['hall', 'Hall']])
  const answer = later()
  drawRoom({
    keptAs: () => ['Room_Info', id.get()],
    load: () => ({ name: names.get(id.get() ?? '') ?? '', topic: '' }),
    save: () => answer.promise,
    onSaved: () => id.set('lobby'),
  })
  await name.fill('Lobby')
  await button('Save').click()
  await topic.fill('Coffee')
  names.set('lobby', 'Lobby')
  answer.resolve()
  // Before the id has changed, the check of the topic would prove nothing, and a late `onSaved`
  // could undo the 'hall' below. A record that has just been added may get its id without starting
  // afresh, so 'Coffee' stays.
  await vi.waitFor(() => expect(id.get()).toBe('lobby'))
  await expect.element(topic).toHaveValue('Coffee')
  id.set('hall')
  await expect.element(name).toHaveValue('Hall')
  await expect.element(topic).toHaveValue('')
  id.set('lobby')
  await expect.element(topic).toHaveValue('Coffee')
})

test('an edit leaves the rest of its value to others', async () => {
  const stored = new ReactiveVar({ fields: { team: '', desk: '' } })
  const form = drawForm({ load: () => stored.get(), save() {} }, (form) => (
    <TextField
      label="Team"
      value={form.values().fields.team}
      onChange={(team) => form.set('fields', { ...form.values().fields, team })}
    />
  ))
  await page.getByLabelText('Team').fill('Design')
  // The edit holds the whole object, but only its team differs from what was stored before. So the
  // desk becomes '4b', while 'Sales' gives way to 'Design'.
  stored.set({ fields: { team: 'Sales', desk: '4b' } })
  await vi.waitFor(() => expect(form.values()).toEqual({ fields: { team: 'Design', desk: '4b' } }))
})

test.each([
  [true, 'general'],
  [false, 'lobby'],
])('a form that is left while it is being saved (%s) comes back with "%s"', async (isSaved, expected) => {
  const answer = later<boolean>()
  const visit = drawRooms({ save: () => answer.promise })
  await name.fill('lobby')
  await button('Save').click()
  await topic.fill('Coffee')
  await visit('hall')
  await topic.fill('Cake')
  await visit()
  // On true, the sent name is dropped from the texts kept for 'general', and 'Coffee', typed
  // later, stays; on false both stay. The stored name is 'general' in either case, as this `save`
  // writes nothing.
  answer.resolve(isSaved)
  await visit('general')
  await expect.element(name).toHaveValue(expected)
  await expect.element(topic).toHaveValue('Coffee')
  await visit('hall')
  await expect.element(topic).toHaveValue('Cake')
})

test('what is typed during a save that closes the form is kept', async () => {
  const answer = later()
  // `onSaved` runs after the save has let go of its edits: 'lobby' is no longer one, so closing
  // the form keeps just 'Scones'. The key has no id, so each room would find it.
  const visit = drawRooms({ keptAs: () => ['Room'], save: () => answer.promise, onSaved: () => void visit() })
  await name.fill('lobby')
  await button('Save').click()
  await topic.fill('Scones')
  answer.resolve()
  await expect.element(name).not.toBeInTheDocument()
  await visit('general')
  await expect.element(topic).toHaveValue('Scones')
})

test('an error appears under its field, which gets the focus, until the user corrects it', async () => {
  const save = vi.fn().mockRejectedValue(new FieldError('name', '<b> is taken'))
  drawRoom({ validate: (values) => ({ name: !values.name && 'Required' }), save })
  for (const [typed, error] of [
    ['', 'Required'],
    ['<b>', '<b> is taken'],
  ]) {
    await name.fill(typed)
    await button('Save').click()
    await expect.element(name).toHaveAccessibleDescription(error)
    await expect.element(name).toHaveFocus()
    await userEvent.keyboard('x')
    await expect.element(name).toBeValid()
  }
  expect(save).toHaveBeenCalledOnce()
})

test('a save that fails halfway is reported once, and only the rest still counts as changed', async () => {
  const errorToast = vi.spyOn(toast, 'error')
  vi.spyOn(realtime, 'call').mockRejectedValue(new RealtimeError('error-not-allowed'))
  const form = drawRoom({
    save: async ({ name }): Promise<void> => {
      // This moves the name's stored value to 'lobby' before the call fails, so Reset goes back to
      // that, while the topic returns to 'Tea'.
      form.markSaved({ name })
      await call('hideRoom', 'general')
    },
  })
  await name.fill('lobby')
  await topic.fill('Coffee')
  await form.submit()
  await vi.waitFor(() => expect(errorToast).toHaveBeenCalledOnce())
  await expect.element(topic).toHaveValue('Coffee')
  await button('Reset').click()
  await expect.element(topic).toHaveValue('Tea')
  await expect.element(name).toHaveValue('lobby')
})

test('a filtered character leaves the text and the caret as they were', async () => {
  drawRoom({})
  // The caret is after the 'g' when '!' is typed. If filtering moved it to the end, the result
  // would be 'generalx'.
  await userEvent.type(name, '{Home}{ArrowRight}!x')
  await expect.element(name).toHaveValue('gxeneral')
})

test('a stored date is typed over part by part, and half of one is not saved', async () => {
  const save = vi.fn()
  drawForm({ load: () => ({ day: '2024-05-10' }), save }, (form) => (
    <TextField type="date" label="Day" {...form.field('day')} />
  ))
  const day = page.getByLabelText('Day')
  // The keys go to the first part, which must be the month, so this needs a locale that writes it
  // first. '0' leaves the month half typed, '7' completes it to 07, and day and year stay.
  await userEvent.type(day, '0{Enter}')
  expect(save).not.toHaveBeenCalled()
  await userEvent.keyboard('7{Enter}')
  expect(save.mock.calls).toEqual([[{ day: '2024-07-10' }, { day: '2024-07-10' }]])
  await expect.element(day).toHaveValue('2024-07-10')
})

test('each control reports a value of its own type, and shows the stored one after Reset', async () => {
  const stored = { age: 3 as number | undefined, clock: 0, away: true, muted: false, pinned: true, volume: 50 }
  const options = <T,>(...values: T[]) => values.map((value) => ({ value, label: String(value) }))
  const form = drawForm({ load: () => ({ ...stored, file: undefined as File | undefined }), save() {} }, (form) => (
    <>
      <NumberField label="Age" {...form.field('age')} />
      <Select label="Clock" options={options(0, 12, 24)} {...form.field('clock')} />
      <RadioGroup label="Away" options={options(true, false)} {...form.field('away')} />
      <SwitchField label="Muted" {...form.field('muted')} />
      <Checkbox label="Pinned" {...form.field('pinned')} />
      <Slider label="Volume" min={0} max={100} {...form.field('volume')} />
      <FileField label="Sound" {...form.field('file')} />
    </>
  ))
  // Reads what the controls would submit, not the form's state, so one that kept its own value
  // after Reset would be noticed.
  const shown = () => [...new FormData(document.forms.namedItem(form.id)!)]
  const before = shown()
  await page.getByLabelText('Age').clear()
  expect(form.values().age).toBeUndefined()
  // Typed key by key, so the field passes through '-' and '-1.0', which must not be tidied up on
  // the way.
  await userEvent.keyboard('-1.05')
  await page.getByLabelText('Clock').selectOptions('24')
  for (const label of ['false', 'Muted', 'Pinned']) await page.getByLabelText(label).click()
  await page.getByRole('slider').fill('70')
  await userEvent.upload(document.querySelector('[type=file]')!, new File(['ding'], 'ding.mp3'))
  const { file, ...values } = form.values()
  expect(values).toEqual({ age: -1.05, clock: 24, away: false, muted: true, pinned: false, volume: 70 })
  expect(file?.name).toBe('ding.mp3')
  await button('Reset').click()
  expect(shown()).toEqual(before)
})
