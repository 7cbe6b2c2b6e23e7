/*
 * Checks two things end to end with Arabic texts: what lands on the clipboard when administration
 * records are copied, and which outcomes count as a failure. The first table parses raw
 * server-like objects, turns them into facts and compares the text received by a fake phone. The
 * second passes outcomes through the failure wrapper and looks at the reason that comes out.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { translations } from '../../i18n/translations';
import { fakePlatform } from '../../platform/fake/fake_platform';
import { setPlatform } from '../../platform/platform';
import { localRefusal, type Outcome } from '../../remote/outcome';
import { factsToCopy, parseBan } from './bans/ban';
import { parseVisit, visitFactsToCopy } from './entry_log/visit';
import { copyFacts } from './paged_list/facts';
import { parseReport, reportFactsToCopy } from './reports/admin_report';
import { failureDescriber, withFailureText } from './room_failures';

// The expected texts below are Arabic, so the language must be set before each test and put back
// afterwards for others sharing the module.
beforeEach(() => translations.use('ar'));
afterEach(() => translations.use('en'));

// In the expected texts, "|" stands for a line break. IP masking differs by record: a ban keeps
// the last part, a visit the first two, a report all four.
test.each([
  [
    'a ban',
    () => factsToCopy(parseBan({ name: 'Noise', ip: '10.0.0.25', duration: 5400 }), '7'),
    'الغرفة: 7|النوع: حظر جهاز|الاسم: Noise|عنوان IP: •••.•••.•••.25|المشرف: -|الدولة: -|التاريخ: -|مدة الحظر: 1 ساعة',
  ],
  [
    'a visit',
    () => {
      const visit = {
        name: 'Ali',
        outDate: '10:05',
        ip: '10.0.0.8',
        hdd: 'phone',
        cpu: 'c1',
        type: 2,
      };
      return visitFactsToCopy(parseVisit(visit), '7');
    },
    'Ali|الحالة: خرج|الخروج: 10:05|المدة: —|IP: 10.0.***.***|الجهاز: phone|CPU: c1|النوع: 2|الغرفة: 7',
  ],
  [
    'a report',
    () => reportFactsToCopy(parseReport({ admin: 'Ali', action: 10, ip: '10.0.0.8' }), '7'),
    'المشرف: Ali|الحركة: 10|المستخدم: -|الوقت: -|IP: 10.0.0.8|الغرفة: 7',
  ],
])('copies %s with one detail per line', async (_, facts, text) => {
  // A fresh fake device per row keeps copies from adding up, so exactly one copy is expected.
  const device = fakePlatform();
  setPlatform(device);
  await copyFacts(facts(), '');
  expect(device.phone.copies).toEqual([text.replaceAll('|', '\n')]);
});

test.each<[Outcome, object]>([
  [{ status: 'notConnected' }, { reason: 'تعذر إفراغ السجل عبر V2' }],
  [localRefusal('No'), { reason: 'تعذر إفراغ السجل عبر V2: No' }],
  // The log may have been cleared.
  [{ status: 'unanswered' }, { status: 'unanswered' }],
])('says which action failed, unless it may have succeeded: %j', async (outcome, expected) => {
  const result = await withFailureText(
    Promise.resolve(outcome),
    failureDescriber('log_clear_failed'),
  );
  expect(result).toMatchObject(expected);
});
