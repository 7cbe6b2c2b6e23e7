import { platform } from '../../../../platform/platform';
import { CpApiService } from '../../../../remote/cp_api_service';
import { KestroLegacyDate } from '../../../../text/kestro_legacy_date';
import { type Data, integerOf, isMap, listOf, textOf } from '../../../../text/lenient';
import { safeAvatarIndex } from './avatar_store';

/** A name that belongs to the user's account. */
export interface ProtectedName {
  readonly id: string;
  readonly nickname: string;
  readonly avatar: number;
}

/** The names of the signed-in user that can be used now; none when the server gives no answer. */
export async function loadProtectedNames(): Promise<readonly ProtectedName[]> {
  const reply = await CpApiService.getJson('/names?limit=200').catch(() => null);
  if (reply?.ok !== true) return [];
  return listOf(reply.data)
    .filter(isMap)
    .filter((name) => integerOf(name.id) > 0 && textOf(name.nickname) && !isExpired(name))
    .map(({ id, nickname, image }) => ({
      id: textOf(id),
      nickname: textOf(nickname),
      avatar: safeAvatarIndex(integerOf(image)),
    }));
}

/** Whether the server confirms that the name is the user's. */
export async function isOwnName({ id }: ProtectedName): Promise<boolean> {
  return (await CpApiService.issueNameToken(id).catch(() => null)) !== null;
}

function isExpired({ date_end }: Data): boolean {
  const end = KestroLegacyDate.tryParse(textOf(date_end).replaceAll('/', '-'), { endOfDay: true });
  return end !== null && platform.clock.now() > end.getTime();
}
