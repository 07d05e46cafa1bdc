import { hasPermission } from '@/utils/permissions';

/** Lets its holder change customers; the others only see them. */
export const manageCustomers = 'user:ddl';

export const columnRight = (field: string): string => `usercolumn:${field}`;
export const canSee = (field: string): boolean => hasPermission(columnRight(field));
