import { Mime } from 'mime'
import otherTypes from 'mime/types/other.js'
import standardTypes from 'mime/types/standard.js'
import { settings } from '../foundation/settings'

const types = new Mime(standardTypes, otherTypes).define({ 'image/x-icon': ['ico'] }, true)

/** The table is large: import this module when there is a file. */
export const mime = {
  /** The media type for a file name's extension. */
  lookup: (fileName: string) => types.getType(fileName) ?? undefined,
  /** The usual extension for a media type. */
  extension: (type: string) => types.getExtension(type) ?? undefined,
}

/** Whether files of a type may be uploaded. "image/*" in the list allows all images, and an empty list everything. */
export const fileUploadIsValidContentType = (
  type: string | undefined,
  list = settings.get('FileUpload_MediaTypeWhiteList') ?? '',
) => {
  if (list === '' || list === '*') return true
  const accepted = list.split(',').map((entry) => entry.trim())
  return type !== undefined && (accepted.includes(type) || accepted.includes(type.replace(/\/.*/, '/*')))
}
