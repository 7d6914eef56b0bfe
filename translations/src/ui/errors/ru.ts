import type { Texts } from '../../catalogue';
import type { en } from './en';

export const ru = {
  replacedByAnotherAdmin:
    'Управление Surfo перехвачено другим интерфейсом. Просмотр и управление недоступны. Чтобы продолжить, нажмите “Перехватить управление”.',
  takeControl: 'Перехватить управление',
} satisfies Partial<Texts<typeof en>>;
