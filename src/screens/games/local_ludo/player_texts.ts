/*
 * Derives the translated names and status lines of the local game from its current state, without
 * storing anything.
 */
import { tr } from '../../../i18n/translations';
import type { BotLevel, LudoGame, Player } from './ludo_game';

// Names and status messages for the players of the local game.

const LEVELS = { easy: 'ludo_easy', medium: 'ludo_medium', hard: 'ludo_hard' } as const;

export const levelName = (level: BotLevel) => tr(LEVELS[level]);

export function localPlayerName({ players, level }: LudoGame, player: Player): string {
  if (!player.isBot) return tr('ludo_local_you');
  // The user is at index 0, so the computer players are numbered from 1. `player` must come from
  // this game's current `players`, which a restart replaces.
  const values = { number: players.indexOf(player), level: levelName(level) };
  return tr(players.length > 2 ? 'ludo_local_bot_of' : 'ludo_local_bot', values);
}

export function playerStatusText({ currentPlayer, winner }: LudoGame, player: Player): string {
  // Checked first, because a win doesn't pass the turn: the winner is still the current player.
  if (winner) return tr('ludo_phase_ended');
  if (player !== currentPlayer) return tr('ludo_local_waits');
  return tr(player.isBot ? 'ludo_local_plays' : 'ludo_your_turn_now');
}

/** Says whose turn it is or who has won. */
export function gameStatusText(game: LudoGame): string {
  const { currentPlayer, winner } = game;
  if (winner) return tr('games_winner', { who: localPlayerName(game, winner) });
  return currentPlayer.isBot
    ? tr('ludo_turn_of', { name: localPlayerName(game, currentPlayer) })
    : tr('ludo_your_turn_now');
}
