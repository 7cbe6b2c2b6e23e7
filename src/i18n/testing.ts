import { translations } from './translations';

// Tests read the app's texts, in English unless they choose another language.
await translations.use('en');
