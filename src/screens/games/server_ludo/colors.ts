import type { HexColor } from '../../../ui/colors';
import type { Seat, Team } from './ludo_state';

export const SEAT_COLORS: readonly HexColor[] = ['#2563eb', '#eab308', '#22c55e', '#ef4444'];

export const TEAM_COLORS: Readonly<Record<Team, HexColor>> = { 0: '#2563eb', 1: '#ef4444' };

/** The color of a seat's tokens, in team games as well. */
export const tokenColor = (seatIndex: number): HexColor => SEAT_COLORS[seatIndex % 4]!;

/** The color of a seat's name card. In team games, it is the team's color. */
export const seatColor = (seatIndex: number, isTeam: boolean, seat?: Seat): HexColor =>
  isTeam ? TEAM_COLORS[seat?.team ?? 0] : tokenColor(seatIndex);
