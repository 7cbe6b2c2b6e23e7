import { tr } from '../../i18n/translations';
import { model } from '../../model/model';
import { type Nickname, normNick } from '../../model/nicknames';
import { platform } from '../../platform/platform';
import { readNickname } from '../../text/read_nickname';
import { showNotice } from '../../ui/snack_bars';

const KEY = 'names';
/** An older version kept them here as servers write them. */
const LEGACY_KEY = 'nicknames';
const openStore = () => platform.storage.openEncrypted('ignored');

/** Whom the user ignores, they ignore in every room and every tab, also when the page has ended. */
export async function followIgnored(): Promise<void> {
  const store = await openStore();
  const read = () => {
    model.ignoredNicknames = (store.read(KEY) ?? []) as string[];
  };
  read();
  const legacyNames = store.read(LEGACY_KEY) as string[] | undefined;
  if (legacyNames) {
    const names = legacyNames.map((name) => normNick(readNickname(name)));
    model.ignoredNicknames = [...new Set([...model.ignoredNicknames, ...names])];
    await store.write(KEY, model.ignoredNicknames).then(
      () => store.remove(LEGACY_KEY),
      (error) => console.debug('[Ignored]', error),
    );
  }
  store.onChangeElsewhere(KEY, read);
}

/**
 * Whether the user wants to hear nothing of this member: no line in the room's chat, no mark, sound,
 * notification or question. What is for the user alone lies in its conversation, for when they look.
 */
export function isIgnored(nickname: Nickname): boolean {
  return model.ignoredNicknames.includes(normNick(nickname));
}

/** Ignores the member, or no longer, and tells the user which. */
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
  await (await openStore())
    .write(KEY, nicknames)
    .catch((error) => console.debug('[Ignored]', error));
}
