/** What the build is made for. The README names them too. */
export const oldestBrowsers = ['safari16.4', 'ios16.4', 'chrome111', 'firefox125']
