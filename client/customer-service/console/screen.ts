/** What every screen of the console is given. */
export interface Screen {
  title: string
  /** The record to edit. A form for a new one has none. */
  _id?: string
}
