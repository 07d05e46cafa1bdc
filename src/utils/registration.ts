/*
 * Takes the registration number from the settings and copies it on request.
 */
import { settings } from '@/settings';
import { copyText } from './copy';

export const registrationNumber = settings.registrationNumber;

export const copyRegistrationNumber = (): Promise<void> => copyText(registrationNumber, '备案号已复制', 'none');
