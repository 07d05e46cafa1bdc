/** Departments: what the back office does with them, and what their people ask about their own. */
import { newArea } from '../area.ts';
import { departmentAdministration } from './administration.ts';
import { ownDepartmentArea } from './own.ts';
import { departmentSettings } from './settings.ts';

export const departmentArea = newArea();
for (const part of [departmentAdministration, ownDepartmentArea, departmentSettings]) departmentArea.route('/', part);
