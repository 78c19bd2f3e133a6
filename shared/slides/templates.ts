/*
 * Supplies the empty elements of a new slide and picks the template kind that matches the leading
 * type of a slide.
 */
import { sectionRoleOf } from './elements';
import type { TextElement, TextElementType } from './textElement';

export type TemplateKind = 'title' | 'body' | 'quote' | 'scripture';

const TEMPLATES: Record<TemplateKind, { primaryType: TextElementType; types: TextElementType[] }> = {
  title: { primaryType: 'title', types: ['title', 'subtitle'] },
  body: { primaryType: 'sub_point', types: ['title', 'sub_point'] },
  quote: { primaryType: 'quote', types: ['quote'] },
  scripture: { primaryType: 'scripture', types: ['scripture'] },
};

export function templateKindOf(primaryType: string | undefined): TemplateKind {
  // This comes first because `sectionRoleOf` has no role for scripture and would answer "body".
  if (primaryType === 'scripture') return 'scripture';

  // Without a type the kind is "title", where `sectionRoleOf` would say "body". "takeaway" gives
  // "quote".
  const role = primaryType ? sectionRoleOf(primaryType) : 'title';
  return role === 'subtitle' ? 'title' : role;
}

/** The elements of a new slide. They are empty, so that no placeholder can ever reach a screen. */
export function slideTemplate(kind: TemplateKind): { primaryType: TextElementType; elements: TextElement[] } {
  const { primaryType, types } = TEMPLATES[kind];
  return { primaryType, elements: types.map((type) => ({ type, text: '' })) };
}
