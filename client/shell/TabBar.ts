import type { IconName } from '../foundation/icons'
import { t } from '../foundation/language/texts'
import { Dependency, flush, nonreactive, ReactiveVar } from '../platform/reactivity'
import { Registry } from '../platform/registry'
import type { RouteName } from '../platform/router'
import type { TemplateName } from '../platform/templates'
import { confirm } from './overlays/confirm'

/** Where buttons show: on the pages of a route, or only while a row of its list is selected. */
export type TabGroup = RouteName | `${RouteName}-selected`

interface Fields {
  id: string
  groups?: TabGroup[]
  icon?: IconName
  /** The panel that it opens. */
  template?: TemplateName
  order?: number
  condition?: () => boolean
  /** Of the panel, in pixels. */
  width?: number
  /** Runs in place of opening a panel. */
  action?: () => unknown
  /** A state of the button, such as "live", "attention" or "enabled". */
  class?: string | (() => string | false | undefined)
  badge?: () => { body: string | number } | undefined
}

/** Its title is a translation key, or else a text. */
export type TabButton = Fields & ({ i18nTitle: string; title?: string } | { i18nTitle?: string; title: string })

export const titleOf = ({ i18nTitle, title }: TabButton) => (i18nTitle ? t(i18nTitle) : title)

const buttons = new Registry<TabButton>()
const size = new ReactiveVar(4)
/** Kept separately, for buttons that are added later or added again. */
const extraGroups = new Map<string, TabGroup[]>()

/** Groups that also show the buttons of another group. */
const parentGroups = new ReactiveVar<Partial<Record<TabGroup, TabGroup>>>({})

const union = (groups: TabGroup[] = [], more: TabGroup[] = []) => [...new Set([...groups, ...more])]

const find = (id: string) => nonreactive(() => buttons.get(id))

const showBars = (shown: boolean) => {
  for (const bar of document.querySelectorAll<HTMLElement>('.flex-tab-bar')) bar.hidden = !shown
}

/** The buttons that features add to the headers of rooms and administration pages. Its getters are reactive. */
export const TabBar = {
  /** How many buttons stand in a header; the rest goes into its menu. */
  get size() {
    return size.get()
  },
  set size(count: number) {
    size.set(count)
  },

  addButton(button: TabButton & { groups: TabGroup[] }) {
    if (!button?.id) return false
    buttons.add({ ...button, groups: union(button.groups, extraGroups.get(button.id)) })
  },

  removeButton: (id: string) => buttons.remove(id),

  updateButton(id: string, fields: Partial<TabButton>) {
    const button = find(id)
    if (button) buttons.add({ ...button, ...fields, id })
  },

  getButtons: () => buttons.offered(),
  getButton: (id: string) => buttons.get(id),

  addGroup(id: string, groups: TabGroup[]) {
    TabBar.updateButton(id, { groups: union(find(id)?.groups, groups) })
    extraGroups.set(id, union(extraGroups.get(id), groups))
  },

  /** Shows every button of `parent` in `group` too, whenever it is added. */
  inheritGroup(group: TabGroup, parent: TabGroup) {
    parentGroups.set({ ...nonreactive(() => parentGroups.get()), [group]: parent })
  },

  show: () => showBars(true),
  hide: () => showBars(false),
}

type PanelData = Record<string, unknown>

/** The panel beside one room or administration page: whether it is open, and with what. All of it is reactive. */
export class ParlonetTabBar {
  readonly template = new ReactiveVar<TemplateName | undefined>(undefined)
  readonly id = new ReactiveVar<string | undefined>(undefined)
  readonly group = new ReactiveVar<TabGroup | undefined>(undefined)
  readonly state = new ReactiveVar<'opened' | ''>('')
  readonly data = new ReactiveVar<PanelData | undefined>(undefined)
  readonly width = new ReactiveVar<number | undefined>(undefined)
  /** Changes whenever the panel is asked for, also while it is open. */
  readonly asked = new Dependency()
  /**
   * Set by a panel while its closing would end something, such as a call: returns the question to ask first. It is given
   * the data of the panel that follows, if any.
   */
  questionBeforeLeaving?: (next?: PanelData) => string | undefined

  getTemplate = () => this.template.get()
  getId = () => this.id.get()
  currentGroup = () => this.group.get()
  getState = () => this.state.get()
  getData = () => this.data.get()

  /** The buttons of this bar's group. */
  getButtons() {
    const group = this.currentGroup()
    const parent = group && parentGroups.get()[group]
    return TabBar.getButtons().filter(({ groups = [] }) => groups.some((own) => own === group || own === parent))
  }

  isActive = ({ template }: TabButton) => this.getState() === 'opened' && this.getTemplate() === template

  setTemplate(name: TemplateName) {
    this.template.set(name)
  }

  showGroup(group: TabGroup) {
    this.group.set(group)
  }

  setData(data: PanelData) {
    this.data.set(data)
  }

  /** Changes what the panel shows, if the user agrees. Without a question it changes at once. */
  async leave(change: () => void, next?: PanelData) {
    const text = this.questionBeforeLeaving?.(next)
    if (text && !(await confirm({ text }))) return
    change()
  }

  /** Opens the panel of a button, or without one the template that was set. */
  open(buttonOrId?: Fields | string, data?: PanelData) {
    const button = typeof buttonOrId === 'string' ? find(buttonOrId) : buttonOrId
    this.leave(() => {
      this.asked.changed()
      this.state.set('opened')
      if (data) this.data.set(data)
      if (!button) return
      this.width.set(button.width)
      this.template.set(button.template)
      this.id.set(button.id)
    }, data)
    return button
  }

  /** Opens a button's panel under its title, if there is such a button. */
  show(button: TabButton | undefined) {
    if (!button || this.isActive(button)) return
    this.open(button, { label: button.i18nTitle, icon: button.icon })
  }

  toggle(button: TabButton) {
    if (this.isActive(button)) this.close()
    else this.show(button)
  }

  close() {
    this.leave(() => {
      this.state.set('')
      this.width.set(undefined)
      this.template.set(undefined)
      this.id.set(undefined)
    })
  }

  /** For whatever closes it along the way. */
  closeUnlessItAsks() {
    if (!this.questionBeforeLeaving?.()) this.close()
  }

  /** Where a page has no width for both, the style sheet lays the panel over the room and its message box. */
  isCovering() {
    // Rooms that are kept while hidden have panels too.
    const panel = this.getTemplate() && document.querySelector('.shown > .contextual-bar')
    return Boolean(panel) && getComputedStyle(panel as Element).position === 'absolute'
  }

  closeIfCovering() {
    if (!this.isCovering()) return
    this.close()
    // The box can't take the focus until the panel has left the page.
    flush()
  }
}
