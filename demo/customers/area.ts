/** All that the server does with customers; each file of this folder holds one concern. */
import { newArea } from '../area.ts';
import { customerCards } from './cards.ts';
import { customerForm } from './form.ts';
import { customerList } from './list.ts';
import { customerProducts } from './products.ts';
import { customerRoles } from './roles.ts';

export const customerArea = newArea();
for (const part of [customerList, customerForm, customerCards, customerProducts, customerRoles]) customerArea.route('/', part);
