export interface BuildInfo {
  version: string
  /** The version of the apps' interface that this client speaks. */
  marketplaceApiVersion?: string
  build: {
    date: string
    nodeVersion: string
    arch: string
    platform: string
    osRelease: string
    totalMemory: number
    freeMemory: number
    cpus: number
  }
  commit: Partial<Record<'hash' | 'date' | 'author' | 'subject' | 'tag' | 'branch', string>>
}

/** Replaced by `tools/buildInfo.ts`. */
declare const BUILD_INFO: BuildInfo

/** What this client was built from, and where. */
export const Info = BUILD_INFO
