import { makeAutoObservable } from 'mobx';
import type { JsonObject } from '../../../text/lenient_json';
import { isTeamGame } from './ludo_state';

type LudoMode = 'classic' | 'team2v2' | 'coins';

const clamp = (value: number, from: number, to: number) => Math.min(Math.max(value, from), to);

/**
 * The options for a new table. Changing one of them adjusts the others, so that the combination is always valid.
 */
export class NewTable {
  seats = 4;
  bots = 0;
  stake = 0;
  mode: LudoMode = 'classic';

  constructor() {
    makeAutoObservable(this);
  }

  chooseMode(mode: LudoMode): void {
    this.mode = mode;
    if (mode === 'team2v2') this.chooseSeats(4);
    if (mode === 'coins' && !this.stake) this.stake = 10;
    if (mode === 'classic') this.stake = 0;
  }

  chooseStake(stake: number): void {
    this.stake = stake;
    if (stake && this.mode === 'classic') this.mode = 'coins';
    if (!stake && this.mode === 'coins') this.mode = 'classic';
  }

  chooseBots(bots: number): void {
    this.bots = clamp(bots, 0, this.seats - 1);
  }

  chooseSeats(seats: number): void {
    this.seats = isTeamGame(this) ? 4 : seats;
    this.chooseBots(this.bots);
  }

  /** The options as request fields. Without bots or a stake, the fields for them are omitted. */
  get config(): JsonObject {
    const { mode, seats, bots, stake } = this;
    return { mode, maxPlayers: seats, ...(bots && { bots }), ...(stake && { stake }) };
  }
}
