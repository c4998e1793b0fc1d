/*
 * Adds labels and a colour to a message's attachments, worked out from the analysis fields they
 * carry. The step replaces the list with copies, in which a derived value overrides the field of
 * the same name.
 */
import type { AttachmentRecord, ImageLabel } from '../../foundation/data/records'
import { settings } from '../../foundation/settings'
import type { Step } from './rendering'

const moods = { joy: 'Joy', sorrow: 'Sorrow', anger: 'Anger', surprise: 'Surprise' } as const

const annotation = ({ labels = [], safeSearch, colors = [], logos = [], faces = [] }: AttachmentRecord) => {
  const warning = (label: string) => ({ label, bgColor: 'red', fontColor: 'white' })
  // Faces that show no mood drop out before numbering: a blank face followed by a joyful one gives
  // "Face 1: Joy".
  const expressions = faces
    .map((face) => (Object.keys(moods) as (keyof typeof moods)[]).filter((mood) => face[mood]))
    .filter((shown) => shown.length > 0)
  const found: ImageLabel[] = [
    ...labels.map((label) => (typeof label === 'string' ? { label } : label)),
    ...(safeSearch?.adult === true ? [warning('NSFW')] : []),
    ...(safeSearch?.violence === true ? [warning('Violence')] : []),
    ...logos.slice(0, 1).map((logo) => ({ label: `Logo: ${logo}` })),
    ...expressions.map((shown, index) => ({
      label: `Face ${index + 1}: ${shown.map((mood) => moods[mood]).join(', ')}`,
    })),
  ]
  // An empty result leaves its key out, because a key set to undefined would overwrite the
  // attachment's own value when spread.
  return { ...(colors[0] && { color: `#${colors[0]}` }), ...(found.length > 0 && { labels: found }) }
}

/** Pictures get labels and a colour of their own. */
export const imageLabels = (): Step | false | undefined =>
  settings.get('GoogleVision_Enable') &&
  ((message) => {
    message.attachments = message.attachments?.map((attachment) => ({ ...attachment, ...annotation(attachment) }))
  })
