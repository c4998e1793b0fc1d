/** The administration's own pages. The settings editor serves every other "/admin/:group". */
export const registerAdminPages = () => {}
