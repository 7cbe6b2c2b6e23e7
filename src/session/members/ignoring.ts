import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { type Nickname, normNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { decodeNickname } from '../../text/decode_nickname';
import { showNotice } from '../../ui/snack_bars';

const KEY = 'names';
/** An older version stored the names under this key, as servers write them. */
const LEGACY_KEY = 'nicknames';
const openArea = () => platform.storage.openEncrypted('ignored');

/** Loads the list of ignored people, and keeps it up to date with other tabs. It applies to all rooms. */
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
 * Whether the user ignores this member, who then causes no lines in the public chat, and no marks,
 * sounds, notifications or requests. Private messages are still in their conversation, in case the
 * user looks.
 */
export function isIgnored(nickname: Nickname): boolean {
  return model.ignoredNicknames.includes(normNick(nickname));
}

/** Starts or stops ignoring the member, and tells the user which of the two. */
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
