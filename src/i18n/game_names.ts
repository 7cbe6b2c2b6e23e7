import { entryOf } from '../text/lenient_json';
import { inUserScript } from './direction';
import { translations } from './translations';

/** Servers send the names of their games in Arabic and English only. */
const FRENCH_NAMES: Readonly<Record<string, string>> = {
  xo: 'Morpion',
  rps: 'Pierre-feuille-ciseaux',
  wheel: 'Roue de la chance',
  rng: 'Tirage d’un nombre',
};

interface NamedGame {
  readonly kind: string;
  readonly titleAr: string;
  readonly titleEn: string;
}

/** The name of a server's game in the user's language. */
export function gameName({ kind, titleAr, titleEn }: NamedGame): string {
  const french = translations.language === 'fr' ? entryOf(FRENCH_NAMES, kind) : undefined;
  return french ?? inUserScript(titleAr, titleEn);
}
