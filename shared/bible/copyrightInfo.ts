/** The copyright line of a Bible translation. */
export interface CopyrightInfo {
  text: string;
  /** The line must be shown with the text. */
  required: boolean;
  abbreviation?: string;
}
