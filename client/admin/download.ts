/*
 * Offers a value as a JSON file, through a data URL.
 */
import { download } from '../platform/files'

export const downloadJsonAsAFile = (data: unknown, name = 'jsonfile') =>
  download(`data:application/json;charset=utf-8;,${encodeURIComponent(JSON.stringify(data))}`, `${name}.json`)
