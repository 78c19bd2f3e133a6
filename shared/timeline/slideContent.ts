/**
 * Describes a slide's words by meaning: tags for origin and intended layout, one required main
 * text, and optional parts that a reader must expect to be absent.
 */
export type SourceKind = 'scripture' | 'authored-passage' | 'song' | 'media' | 'authored-slide';

/**
 * Not the same set as the layouts of `inferPayloadLayout`, which can also give 'verse' and
 * 'song-title' but not 'media'.
 */
export type LayoutIntent = 'passage' | 'title' | 'quote' | 'body' | 'lyrics' | 'media';

export type SlotName =
  | 'heading'
  | 'subheading'
  | 'attribution'
  | 'number'
  | 'reference'
  | 'version'
  | 'legal'
  | 'section-label'
  | 'notes'
  | 'primary'
  | 'quote';

/** What a slide says, free of any layout. */
export interface SlideContent {
  contentType: 'verse' | 'song' | 'slide' | 'media';
  sourceKind: SourceKind;
  layoutIntent: LayoutIntent;
  primaryText: string;
  sourceSlideId: string;
  title?: string;
  subtitle?: string;
  attribution?: string;
  reference?: string;
  version?: string;
  copyright?: string;
  songNumber?: string;
  sectionLabel?: string;
  notes?: string;
  body?: string;
  quote?: string;
  lyricLines?: string[];
  /** The same texts again, under slot names. */
  slots?: Partial<Record<SlotName, string>>;
  textOmitted?: boolean;
}
