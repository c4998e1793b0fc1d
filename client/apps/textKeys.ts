/** The key under which one of an app's own texts stands in our catalogue. */
export const getI18nKeyForApp = (key: string, appId: string) => key && `apps-${appId}-${key}`
