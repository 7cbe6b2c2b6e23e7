import type { Nickname } from '../model/nicknames';
import { decodeNickname } from '../text/decode_nickname';
import {
  integerOf,
  integerOrNull,
  isJsonObject,
  type JsonObject,
  listOf,
  objectOf,
  pickDisplayText,
  textOf,
} from '../text/lenient_json';

/**
 * The kinds of services that are bought for the account and not for a single name or room, in the order of the
 * store's sections.
 */
export const SERVICE_KINDS = [
  'premium_entrance',
  'chat_box',
  'entry_cover',
  'sound_emoji',
] as const;
export type ServiceKind = (typeof SERVICE_KINDS)[number];

interface Purchased {
  /** The item's id; "" if the server sends none. */
  readonly id: string;
  /** The id of the purchased product; "" if the server doesn't send it. */
  readonly productId: string;
}

/** A service that was bought for the account. The user can bind it to one of their protected names. */
export interface AccountService extends Purchased {
  readonly kind: ServiceKind;
  /** The title to display; "" if the server sends none. */
  readonly title: string;
  readonly isActive: boolean;
  readonly isLifetime: boolean;
  /** The end date in the server's format; "" for none. */
  readonly endsAt: string;
  /** The id of the protected name to which the service is bound; null for none. */
  readonly boundNameId: number | null;
}

/** A protected name, a room or a rank in a room. */
export interface OwnedItem extends Purchased {
  readonly title: string;
  readonly isExpired: boolean;
  /** The number of days until the item expires. Null if it doesn't expire or the date is unknown. */
  readonly daysLeft: number | null;
}

interface OwnedRoom extends OwnedItem {
  /** The room's number; "" if the server doesn't send it. */
  readonly number: string;
}

export interface OwnedName extends OwnedItem {
  readonly title: Nickname;
  readonly nameId: number;
  readonly tier: number;
  readonly isActive: boolean;
}

/** Everything that an account owns. */
export interface Entitlements {
  readonly services: readonly AccountService[];
  readonly names: readonly OwnedName[];
  readonly rooms: readonly OwnedRoom[];
  readonly roots: readonly OwnedItem[];
  readonly counts: Readonly<Record<ServiceKind | 'names' | 'rooms' | 'roots' | 'active', number>>;
}

/** Reads the server's list of an account's purchases. */
export function readEntitlements(data: JsonObject): Entitlements {
  const summary = objectOf(data.summary);
  const objectsAt = (key: string) => listOf(data[key]).filter(isJsonObject);
  const services = objectsAt('accountServices').flatMap(readService);
  const names = objectsAt('names').map(readName);
  const rooms = objectsAt('rooms').map((room) => ({
    ...readItem(room),
    number: textOf(room.number),
  }));
  const roots = objectsAt('roots').map(readItem);
  /** Returns the count from the summary or, if it is missing there, the length of the list. */
  const count = (key: string, listed: readonly unknown[]) =>
    integerOrNull(summary[key]) ?? listed.length;
  const ofKind = (serviceKind: ServiceKind) => services.filter(({ kind }) => kind === serviceKind);
  return {
    services,
    names,
    rooms,
    roots,
    counts: {
      names: count('names', names),
      rooms: count('rooms', rooms),
      roots: count('roots', roots),
      premium_entrance: count('premiumEntranceServices', ofKind('premium_entrance')),
      chat_box: count('chatBoxes', ofKind('chat_box')),
      entry_cover: count('entryCovers', ofKind('entry_cover')),
      sound_emoji: count('soundEmojiServices', ofKind('sound_emoji')),
      active: count(
        'activeTimed',
        services.filter(({ isActive, isLifetime }) => isActive && !isLifetime),
      ),
    },
  };
}

/** Matches URLs and ids, which mean nothing to the user. */
const URL_OR_ID = /^[^\s\d_/]*[\d_/]\S*$/;

function readService(service: JsonObject): AccountService[] {
  const kind = SERVICE_KINDS.find((known) => known === service.kind);
  if (!kind) return [];
  return [
    {
      id: textOf(service.id),
      kind,
      title: pickDisplayText(service, 'assetRef', 'productId').replace(URL_OR_ID, ''),
      productId: pickDisplayText(service, 'productId'),
      isActive: service.active === true,
      isLifetime: service.lifetime === true,
      endsAt: pickDisplayText(service, 'endsAt'),
      boundNameId: integerOf(service.boundNameId) || null,
    },
  ];
}

function readName(name: JsonObject): OwnedName {
  const item = readItem(name);
  return {
    ...item,
    title: decodeNickname(item.title),
    nameId: integerOf(name.id),
    tier: integerOf(name.type),
    isActive: name.active !== false,
  };
}

function readItem(item: JsonObject): OwnedItem {
  return {
    id: textOf(item.id),
    productId: textOf(item.productId),
    // The label is empty for rooms without a title.
    title: pickDisplayText(item, 'label', 'nickname', 'number', 'name', 'id'),
    isExpired: item.expired === true,
    daysLeft: integerOrNull(item.daysLeft),
  };
}
