/*
 * Maps each kind of game to the translation keys for messages about entering, watching and leaving
 * a table. Ludo has its own full set, and the other games share a general one without the optional
 * messages.
 */
import type { TranslationKey } from '../../i18n/translations';

/** What the user is told on the way to a table and from it. */
interface PlaceWords {
  readonly createFailed: TranslationKey;
  readonly joinFailed: TranslationKey;
  readonly watchFailed: TranslationKey;
  readonly left: TranslationKey;
  readonly ended: TranslationKey;
  /** Where these are missing, the board says enough. */
  readonly joined?: TranslationKey;
  readonly joinedAgain?: TranslationKey;
  readonly joinedAfterLoss?: TranslationKey;
  readonly watching?: TranslationKey;
  readonly watchingAgain?: TranslationKey;
}

const LUDO_WORDS: PlaceWords = {
  createFailed: 'ludo_create_failed',
  joinFailed: 'ludo_enter_failed',
  watchFailed: 'ludo_watch_failed',
  left: 'ludo_left',
  ended: 'ludo_ended',
  joined: 'ludo_entered',
  joinedAgain: 'ludo_resumed',
  joinedAfterLoss: 'ludo_resumed_after_loss',
  watching: 'ludo_now_watching',
  watchingAgain: 'ludo_resumed_watching',
};

/**
 * All five optional keys are left out here, so code that reads them has to handle undefined.
 */
const GAME_WORDS: PlaceWords = {
  createFailed: 'games_create_failed',
  joinFailed: 'games_enter_failed',
  watchFailed: 'games_watch_failed',
  left: 'games_left',
  ended: 'games_ended',
};

/**
 * Any kind other than exactly 'ludo', even an empty one, gets the general words.
 */
export const wordsFor = (kind: string): PlaceWords => (kind === 'ludo' ? LUDO_WORDS : GAME_WORDS);
