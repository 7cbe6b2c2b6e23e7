import type { HexColor } from '../../../ui/colors';
import type { Seat, Team } from './ludo_state';

export const SEAT_COLORS: readonly HexColor[] = ['#2563eb', '#eab308', '#22c55e', '#ef4444'];

export const TEAM_COLORS: Readonly<Record<Team, HexColor>> = { 0: '#2563eb', 1: '#ef4444' };

/** Of the tokens, in team games too. */
export const tokenColor = (seatIndex: number): HexColor => SEAT_COLORS[seatIndex % 4]!;

/** Of whoever sits there: in team games the team's. */
export const seatColor = (seatIndex: number, isTeam: boolean, seat?: Seat): HexColor =>
  isTeam ? TEAM_COLORS[seat?.team ?? 0] : tokenColor(seatIndex);
