import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { type Nickname, normNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { decodeNickname } from '../../text/decode_nickname';
import { showNotice } from '../../ui/snack_bars';

const KEY = 'names';
/** An older version stored the names under this key, in the servers' spelling. */
const LEGACY_KEY = 'nicknames';
const openArea = () => platform.storage.openEncrypted('ignored');

/** Loads the list of ignored people, which applies to all rooms, and keeps it in sync with other tabs. */
export async function followIgnored(): Promise<void> {
  const store = await openArea();
  const read = () => {
    model.ignoredNicknames = (store.read(KEY) ?? []) as string[];
  };
  read();
  const legacyNames = store.read(LEGACY_KEY) as string[] | undefined;
  if (legacyNames) {
    const names = legacyNames.map((name) => normNick(decodeNickname(name)));
    model.ignoredNicknames = [...new Set([...model.ignoredNicknames, ...names])];
    await store.write(KEY, model.ignoredNicknames).then(
      () => store.remove(LEGACY_KEY),
      (error) => console.debug('[Ignored]', error),
    );
  }
  store.onChangeElsewhere(KEY, read);
}

/**
 * Whether the user ignores this member. The public chat hides the messages of ignored members, and they
 * cause no unread marks, sounds, notifications or requests. Their private messages are still added to
 * the conversation, in case the user wants to read them.
 */
export function isIgnored(nickname: Nickname): boolean {
  return model.ignoredNicknames.includes(normNick(nickname));
}

/** Starts or stops ignoring the member, and shows a confirmation. */
export function toggleIgnored(nickname: Nickname): void {
  const name = normNick(nickname);
  const others = model.ignoredNicknames.filter((ignored) => ignored !== name);
  const isIgnoredNow = others.length === model.ignoredNicknames.length;
  model.ignoredNicknames = isIgnoredNow ? [...others, name] : others;
  void saveIgnored(model.ignoredNicknames);
  const message = isIgnoredNow ? 'ignored_user_msg' : 'unignored_user_msg';
  showNotice(tr('ignore'), tr(message, { name: nickname }));
}

async function saveIgnored(nicknames: readonly string[]): Promise<void> {
  await (await openArea())
    .write(KEY, nicknames)
    .catch((error) => console.debug('[Ignored]', error));
}
