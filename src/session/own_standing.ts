import { model } from '../model/model';
import {
  type AtDoor,
  type CutOff,
  cutOff,
  doorOf,
  FACTS,
  INSIDE,
  type Inside,
  isRemoval,
  OUTSIDE,
  type Reason,
  type Standing,
  wasInside,
} from '../model/standing';

/** All that can happen to where the user stands with the room. */
export type StandingEvent =
  /** They want in, for the first time. */
  | { readonly type: 'entering' }
  /** They want back, after whatever has kept them out; `to` where a page that has ended was. */
  | { readonly type: 'coming back'; readonly to?: Inside | AtDoor }
  /** They are on the way out, and then gone. */
  | { readonly type: 'leaving' }
  | { readonly type: 'gone' }
  /** The server has them there. */
  | { readonly type: 'placed'; readonly place: Inside | AtDoor }
  /** Something keeps them out, or sends them out. */
  | { readonly type: 'kept out'; readonly reason: Reason }
  /** Nobody has opened the door in time. Who was inside before knocks again. */
  | { readonly type: 'door expired'; readonly words: string }
  | { readonly type: 'connection lost'; readonly now: CutOff['now'] }
  /** News of the way back. */
  | ({ readonly type: 'on the way back' } & Pick<CutOff, 'now' | 'attempts' | 'words'>);

/** Where the user stands after this. What was on its way when they left, or were removed, changes nothing. */
export function standingAfter(standing: Standing, event: StandingEvent): Standing {
  switch (event.type) {
    case 'entering':
      return { kind: 'entering' };
    case 'coming back':
      return cutOff(event.to ?? doorOf(standing) ?? INSIDE, 'returning');
    case 'gone':
      return OUTSIDE;
    default:
      return isFinal(standing) ? standing : standingOnTheWay(standing, event);
  }
}

const isFinal = (standing: Standing) =>
  standing.kind === 'leaving' || (standing.kind === 'out' && isRemoval(standing.reason));

type Wish = Extract<StandingEvent['type'], 'entering' | 'coming back' | 'gone'>;

function standingOnTheWay(
  standing: Standing,
  event: Exclude<StandingEvent, { type: Wish }>,
): Standing {
  const { isStaying, isOnWayIn } = FACTS[standing.kind];
  switch (event.type) {
    case 'leaving':
      return isStaying || isOnWayIn ? { kind: 'leaving' } : standing;
    case 'placed':
      return event.place;
    case 'kept out':
      return keptOut(standing, event.reason);
    case 'door expired':
      return wasInside(standing)
        ? cutOff(INSIDE)
        : keptOut(standing, { why: 'refused', words: event.words });
    case 'connection lost':
      return standing.kind === 'inside' || standing.kind === 'at the door'
        ? cutOff(standing, event.now)
        : standing;
    case 'on the way back': {
      const { type: _, ...news } = event;
      return standing.kind === 'cut off' ? { ...standing, ...news } : standing;
    }
  }
}

function keptOut(standing: Standing, reason: Reason): Standing {
  return { kind: wasInside(standing) || isRemoval(reason) ? 'out' : 'outside', reason };
}

/** The only way in which it changes. */
export function changeStanding(event: StandingEvent, room = model.room): void {
  room.standing = standingAfter(room.standing, event);
}
