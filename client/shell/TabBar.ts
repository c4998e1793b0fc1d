import { Dependency, nonreactive, ReactiveVar } from '../platform/reactivity'

export interface TabButton {
  id: string
  /** Where it shows: names of room routes, or what an administration page calls itself. */
  groups?: string[]
  i18nTitle?: string
  title?: string
  icon?: string
  /** The panel that it opens. */
  template?: string
  order?: number
  condition?: () => boolean
  /** Of the panel, in pixels. */
  width?: number
  /** Runs in place of opening a panel. */
  action?: (...args: never[]) => unknown
  [more: string]: unknown
}

const buttons = new Map<string, TabButton>()
const changed = new Dependency()
const size = new ReactiveVar(4)
/** For buttons that have yet to come. */
const extraGroups = new Map<string, string[]>()

const union = (groups: string[] = [], more: string[] = []) => [...new Set([...groups, ...more])]
const without = (groups: string[] = [], less: string[] = []) => groups.filter((group) => !less.includes(group))

const setGroups = (id: string, change: (groups?: string[]) => string[]) => {
  const button = buttons.get(id)
  if (button) TabBar.updateButton(id, { groups: change(button.groups) })
  else extraGroups.set(id, change(extraGroups.get(id)))
}

const showBars = (shown: boolean) => {
  for (const bar of document.querySelectorAll<HTMLElement>('.flex-tab-bar')) bar.hidden = !shown
}

/** The buttons that features add to the headers of rooms and administration pages. What it gives is reactive. */
export const TabBar = {
  /** How many buttons stand in a header; the rest goes into its menu. */
  get size() {
    return size.get()
  },
  set size(count: number) {
    size.set(count)
  },

  addButton(button: TabButton) {
    if (!button?.id) return false
    buttons.set(button.id, { ...button, groups: union(button.groups, extraGroups.get(button.id)) })
    changed.changed()
  },

  removeButton(id: string) {
    buttons.delete(id)
    changed.changed()
  },

  updateButton(id: string, fields: Partial<TabButton>) {
    const button = buttons.get(id)
    if (!button) return
    buttons.set(id, { ...button, ...fields })
    changed.changed()
  },

  getButtons() {
    changed.depend()
    const place = ({ order }: TabButton) => order ?? Number.MAX_VALUE
    return [...buttons.values()]
      .filter(({ condition }) => !condition || condition())
      .sort((a, b) => place(a) - place(b))
  },

  getButton(id: string) {
    changed.depend()
    return buttons.get(id)
  },

  addGroup: (id: string, groups: string[]) => setGroups(id, (present) => union(present, groups)),
  removeGroup: (id: string, groups: string[]) => setGroups(id, (present) => without(present, groups)),

  show: () => showBars(true),
  hide: () => showBars(false),
}

/** The panel beside one room or administration page: whether it is open, and with what. All of it is reactive. */
export class ParlonetTabBar {
  readonly template = new ReactiveVar<string | undefined>(undefined)
  readonly id = new ReactiveVar<string | undefined>(undefined)
  readonly group = new ReactiveVar<string | undefined>(undefined)
  readonly state = new ReactiveVar<'opened' | ''>('')
  readonly data = new ReactiveVar<Record<string, unknown> | undefined>(undefined)
  readonly width = new ReactiveVar<number | undefined>(undefined)

  getTemplate = () => this.template.get()
  getId = () => this.id.get()
  currentGroup = () => this.group.get()
  getState = () => this.state.get()
  getData = () => this.data.get()
  getButtons = () => TabBar.getButtons()

  setTemplate(name: string) {
    this.template.set(name)
  }

  showGroup(group: string) {
    this.group.set(group)
  }

  setData(data: Record<string, unknown>) {
    this.data.set(data)
  }

  extendsData(data: Record<string, unknown>) {
    this.data.set({ ...nonreactive(this.getData), ...data })
  }

  /** Opens the panel of a button, or without one the template that was set. */
  open(buttonOrId?: TabButton | string) {
    this.state.set('opened')
    const button = typeof buttonOrId === 'string' ? buttons.get(buttonOrId) : buttonOrId
    if (!button) return
    this.width.set(button.width)
    this.template.set(button.template)
    this.id.set(button.id)
    return button
  }

  close() {
    this.state.set('')
    this.width.set(undefined)
    this.template.set(undefined)
    this.id.set(undefined)
  }
}
