import info from '@material-symbols/svg-400/rounded/info.svg';
import { type ReactNode, useEffect, useState } from 'react';
import { type TranslationKey, tr } from '../../../i18n/translations';
import type { Member } from '../../../model/members';
import { readMemberInformation } from '../../../session/members/moderation';
import { currentRoomName } from '../../../session/room_name';
import { firstOf, integerOf, type JsonObject, pickText } from '../../../text/lenient_json';
import { readNickname } from '../../../text/read_nickname';
import { showDialog } from '../../../ui/dialogs';
import { LoadingLines } from '../../../ui/loading';
import { NoticeCard } from '../../../ui/notice_card';
import { countryName } from '../../shared/country_flag';
import { Flag } from '../../shared/flag';
import styles from './member_information.module.css';
import { MemberName } from './member_name';

/** Shows from where and with what a member is here. */
export function showMemberInformation(member: Member): void {
  void showDialog({
    label: tr('user_information'),
    content: (close) => <MemberInformation member={member} onClose={() => close()} />,
  });
}

interface MemberInformationProps {
  readonly member: Member;
  readonly onClose: () => void;
}

function MemberInformation({ member, onClose }: MemberInformationProps) {
  const [answer, setAnswer] = useState<JsonObject | null>(null);
  const told = answer ?? {};
  const { nameId } = member;
  useEffect(() => {
    let isOpen = true;
    void readMemberInformation(nameId).then((news) => isOpen && setAnswer(news ?? {}));
    return () => {
      isOpen = false;
    };
  }, [nameId]);

  const countryCode = (pickText(told, 'countryCode') || member.countryId).toUpperCase();
  const countryAr = pickText(told, 'countryAr') || member.countryAr;
  const countryEn = pickText(told, 'countryEn') || member.countryEn;
  const country = countryName(countryCode, countryAr, countryEn);
  const shown = {
    nameId: member.nameId,
    nickname: readNickname(pickText(told, 'nickname'), member.nameId) || member.nickname,
    rank: integerOf(firstOf(told, 'rank', 'type') ?? member.rank),
    tier: member.tier,
    nameColorType: pickText(told, 'colorTp') || member.nameColorType,
    avatarIcon: pickText(told, 'icon') || member.avatarIcon,
    avatarUrl: member.avatarUrl,
  };
  const unknown = answer ? '-' : <Waiting />;
  return (
    <NoticeCard
      actions={[{ label: tr('close'), run: onClose }]}
      icon={info}
      isSecret
      title={tr('user_information')}
    >
      <p>{tr('user_information_live_hint')}</p>
      <div className={styles.identity}>
        <MemberName member={shown} />
        <span className={styles.online}>{tr('online')}</span>
      </div>
      <dl className={styles.facts}>
        <Fact label="connected_now_in">{currentRoomName()}</Fact>
        <Fact label="country">
          <Flag code={countryCode} country={`${countryAr} ${countryEn}`} /> {country || unknown}
        </Fact>
        <Fact label="device_type">
          {pickText(told, 'deviceLabel') || member.deviceType || unknown}
        </Fact>
        <Fact label="encrypted_ip">
          {answer ? pickText(told, 'ipMasked') || tr('hidden') : unknown}
        </Fact>
      </dl>
    </NoticeCard>
  );
}

const Waiting = () => (
  <span aria-busy="true" className={styles.waiting}>
    <LoadingLines />
  </span>
);

function Fact({ label, children }: { label: TranslationKey; children: ReactNode }) {
  return (
    <div>
      <dt>{tr(label)}</dt>
      <dd>
        <bdi>{children}</bdi>
      </dd>
    </div>
  );
}
