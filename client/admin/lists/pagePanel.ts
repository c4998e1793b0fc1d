import { ParlonetTabBar, TabBar, type TabButton, type TabGroup } from '../../shell/TabBar'

/** The side panel of a list page. A button without `groups` belongs to `group`. */
export const pagePanel = (group: TabGroup, buttons: TabButton[]) => {
  for (const button of buttons) TabBar.addButton({ groups: [group], ...button })
  const tabBar = new ParlonetTabBar()
  tabBar.showGroup(group)
  return {
    tabBar,
    /** Opens a button's panel, or leaves it open. */
    show(button: TabButton) {
      if (!tabBar.isActive(button)) tabBar.toggle(button)
    },
  }
}
