import { Collection } from '../../platform/store/collection'
import type { Inquiry } from '../records'

/** The inquiries that the agent may take. `followInquiries` keeps it up to date. */
export const LivechatInquiry = new Collection<Inquiry>({ indexes: ['rid'] })
