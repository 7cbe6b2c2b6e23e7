/*
 * Lists what the example service sells, as plain data that the seed includes. The coins have a
 * one-time plan and name a currency; the other products have two plans each, with whole-number
 * prices and no currency of their own.
 */
import type { Product } from '../state/store';

/**
 * Builds the image path from a bare name, so "falcon" becomes /assets/store/falcon.svg. The
 * product's assetRef repeats the bare name, without path or extension.
 */
const drawing = (name: string) => `/assets/store/${name}.svg`;

/** The products sold by the example service. Basic protected names are free, so they aren't listed. */
export const products: Product[] = [
  {
    id: 'coins-600',
    kind: 'coins',
    nameAr: '600 عملة',
    nameEn: '600 coins',
    descAr: 'تضاف إلى محفظة الحساب',
    descEn: 'Added to the wallet of your account',
    currency: 'usd',
    plans: { once: 4.99 },
  },
  {
    id: 'name-vip',
    kind: 'name',
    nameAr: 'اسم VIP ذهبي',
    nameEn: 'Golden VIP name',
    descAr: 'يحمل تأثير الدخول',
    descEn: 'Can bear an entrance effect',
    tier: 5,
    plans: { m1: 150, y1: 1400 },
  },
  {
    id: 'room',
    kind: 'room',
    nameAr: 'غرفة خاصة بك',
    nameEn: 'A room of your own',
    descAr: 'تظهر في الدليل بعد تجهيزها',
    descEn: 'Appears in the directory once it has been set up',
    plans: { m1: 300, m6: 1600 },
  },
  {
    id: 'root',
    kind: 'root',
    nameAr: 'روت للغرفة',
    nameEn: 'Room root',
    descAr: 'رتبة عالية في إحدى غرفك',
    descEn: 'A high rank in one of your rooms',
    plans: { m1: 200, m3: 550 },
  },
  {
    id: 'entrance-falcon',
    kind: 'premium_entrance',
    nameAr: 'الصقر الذهبي',
    nameEn: 'Golden falcon',
    descAr: 'يعلن دخولك إلى الغرفة',
    descEn: 'Announces you when you come into a room',
    image: drawing('falcon'),
    assetRef: 'falcon',
    plans: { m1: 120, y1: 1000 },
  },
];
