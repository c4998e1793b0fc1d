import { withoutEndSlash } from '../foundation/network/addresses'

/** The deployment's public configuration, which the operator writes into the page. */
export interface PublicConfig {
  /** "local" switches the error reporter off, "production" its debug mode. Part of the cookie names. */
  APP_ENV: string
  APP_RELEASE?: string
  CVP_HOME_URL: string
  /** This client's address, to which the platform leads back. */
  CVP_VYLO_URL: string
  /** The prefix of the platform's image paths. */
  CVP_API_URL: string
  /** The prefix of the platform's article links. */
  CVP_BLOG_URL: string
  /** The sender id of the phone's push registration. */
  GCM_PROJECT_NUMBER?: string
  ERROR_REPORTER_ENDPOINT?: string
  /** The origin of the platform page that frames the client; by default that of `CVP_HOME_URL`. */
  EMBEDDING_ORIGIN?: string
  /** The file store that holds the desktop installers. */
  INSTALLERS_URL?: string
  /** The name of the service that answers in help-desk rooms. */
  SUPPORT_BRAND?: string
  /** Where articles are shared, by "Facebook", "Twitter" and "LinkedIn", if not at their usual hosts. */
  SHARE_ORIGINS?: Record<string, string>
}

const addresses = ['CVP_HOME_URL', 'CVP_VYLO_URL', 'CVP_API_URL', 'CVP_BLOG_URL']

const read = (): { config: PublicConfig; fault?: string } => {
  try {
    const config = JSON.parse(document.getElementById('public-config')?.textContent?.trim() || '{}')
    const missing = ['APP_ENV', ...addresses].filter((key) => !config[key])
    if (missing.length > 0) throw new Error(`It lacks ${missing.join(', ')}`)
    // The browser would take them for paths of this client.
    const given = [...addresses, ...(config.EMBEDDING_ORIGIN ? ['EMBEDDING_ORIGIN'] : [])]
    const partial = given.filter((key) => !/^https?:\/\//.test(config[key]))
    if (partial.length > 0) throw new Error(`"https://" is missing in ${partial.join(', ')}`)
    // Paths are put behind them.
    for (const key of ['CVP_API_URL', 'CVP_BLOG_URL', 'INSTALLERS_URL']) config[key] = withoutEndSlash(config[key])
    return { config }
  } catch (error) {
    return { config: {} as PublicConfig, fault: (error as Error).message }
  }
}

/** `fault` tells the operator what is wrong with it. */
export const { config, fault } = read()

/** The address of a picture of the platform: the full one if the record has it, else its path. */
export const platformImage = (address: string | undefined, path: string | undefined) =>
  address || (path ? `${config.CVP_API_URL}/${path.replace(/^\//, '')}` : undefined)
