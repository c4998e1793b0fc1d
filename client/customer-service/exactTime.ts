import { DateFormat } from '../foundation/language/dates'

/** Over REST, dates arrive as texts. An absent one shows nothing. */
export const exactTime = (date?: Date | string) => (date ? DateFormat.formatToTheSecond(new Date(date)) : '')
