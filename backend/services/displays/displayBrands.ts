/*
 * Holds a table that links a maker's name to the codes and words that identify its displays, and
 * to model patterns that mark televisions and projectors. The rows are plain data built by maker;
 * the matching is left to the reader of the table.
 */
import type { DisplayInfo } from '@shared/screens/displayInfo';

export interface DisplayBrandEntry {
  brand: string;
  /** EDID maker codes. */
  vendorCodes: string[];
  /** Plain words that name the maker in a display's name. */
  labelWords: string[];
  /**
   * Set where one type holds for the whole maker, so those rows carry no model patterns.
   */
  onlyMakes?: NonNullable<DisplayInfo['deviceType']>;
  /**
   * Anchored at the start: QN65Q80B fits Samsung's pattern through QN65, while C27F390 does not. A
   * g flag would make the shared pattern remember its position between tests.
   */
  tvModels?: RegExp;
  projectorModels?: RegExp;
}

function maker(brand: string, vendorCodes: string[], more?: Partial<DisplayBrandEntry>): DisplayBrandEntry {
  // The spread comes last, so the word list given for Philips replaces the default one and has to
  // repeat the brand.
  return { brand, vendorCodes, labelWords: [brand], ...more };
}

/** The first entry that matches wins. A series is listed only where it cannot be a desk monitor. */
export const DISPLAY_BRANDS: readonly DisplayBrandEntry[] = [
  maker('Samsung', ['SAM'], { tvModels: /^(QN|QE|UN|UE|UA)\d{2}/i }),
  maker('LG', ['GSM'], { tvModels: /^(OLED\d{2}|\d{2}(NANO|QNED))/i }),
  maker('Sony', ['SNY'], { tvModels: /^(BRAVIA|KDL?-|XBR-|XR-)/i, projectorModels: /^VPL-/i }),
  maker('Panasonic', ['MEI'], { tvModels: /^(VIERA|TX-)/i, projectorModels: /^PT-/i }),
  maker('Epson', ['ECA'], { onlyMakes: 'projector' }),
  maker('Optoma', ['OTM'], { onlyMakes: 'projector' }),
  maker('InFocus', ['IFS'], { onlyMakes: 'projector' }),
  maker('Vivitek', [], { onlyMakes: 'projector' }),
  maker('Vizio', ['VIZ'], { onlyMakes: 'tv' }),
  maker('Hisense', ['HEC']),
  maker('TCL', ['TCL']),
  maker('BenQ', ['BNQ'], { projectorModels: /^(MH|MW|MX|TH|TK|LU)\d{3}/i }),
  maker('ViewSonic', ['VSC'], { projectorModels: /^(PA|PG|PJD|PX|LS)\d{3}/i }),
  maker('NEC', ['NEC'], { projectorModels: /^NP-/i }),
  maker('Sharp', ['SHP'], { tvModels: /^AQUOS/i }),
  maker('Philips', ['PHL'], { labelWords: ['Philips', 'PHL'], tvModels: /^FTV\b/i }),
  maker('Toshiba', ['TSB']),
  maker('Dell', ['DEL']),
  maker('HP', ['HPN', 'HWP']),
  maker('Lenovo', ['LEN']),
  maker('Acer', ['ACR']),
  maker('ASUS', ['AUS', 'ACI']),
  maker('AOC', ['AOC']),
  maker('Apple', ['APP']),
];
