import { Mime } from 'mime'
import otherTypes from 'mime/types/other.js'
import standardTypes from 'mime/types/standard.js'
import { settings } from '../foundation/settings'

const types = new Mime(standardTypes, otherTypes).define({ 'image/x-icon': ['ico'] }, true)

/** The table is large: import this module when there is a file. */
export const mime = {
  /** The type of a file by the end of its name. */
  lookup: (fileName: string) => types.getType(fileName) ?? undefined,
  /** The usual end of such files' names. */
  extension: (type: string) => types.getExtension(type) ?? undefined,
}

/** Whether files of a type may be sent: "image/*" in the list stands for all images, nothing for everything. */
export const fileUploadIsValidContentType = (
  type: string | undefined,
  list = settings.get('FileUpload_MediaTypeWhiteList') ?? '',
) => {
  if (list === '' || list === '*') return true
  const accepted = list.split(',').map((entry) => entry.trim())
  return type !== undefined && (accepted.includes(type) || accepted.includes(type.replace(/\/.*/, '/*')))
}
