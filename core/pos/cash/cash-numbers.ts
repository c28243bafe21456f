/*
 * Builds readable, unused numbers for cash sessions, expenses and finance transactions from a
 * prefix and a UTC time. The lookup reserves nothing: a number is taken only once its row is
 * inserted.
 */
import { randomInt } from 'node:crypto';
import { utcDigits } from '#common/local-date';
import { queryOne } from '#core/database/connection';

const SECOND_MS = 1000;

/**
 * These names go into the SQL text as they are, so they must stay fixed constants.
 */
const NUMBER_COLUMNS = {
  pos_cash_sessions: 'session_number',
  expenses: 'expense_number',
  finance_transactions: 'finance_number',
} as const;

export function cashSessionNumber(openedAt: number): string {
  return unusedNumber('pos_cash_sessions', openedAt, (time) => `CS-${time}`);
}

export function expenseNumber(createdAt: number): string {
  return unusedNumber('expenses', createdAt, (time) => `EXP-${time}-${threeRandomDigits()}`);
}

export function financeNumber(createdAt: number): string {
  return unusedNumber('finance_transactions', createdAt, (time) => `FIN-${time}-${threeRandomDigits()}`);
}

/** A number holds its UTC second. When another record has it already, the following second stands in. */
function unusedNumber(table: keyof typeof NUMBER_COLUMNS, moment: number, numberAt: (time: string) => string): string {
  const number = numberAt(utcDigits(moment));
  const isTaken = queryOne(`SELECT 1 FROM ${table} WHERE ${NUMBER_COLUMNS[table]} = ?`, [number]);
  // The format runs again for the later second, so an expense or finance number also gets new
  // random digits.
  return isTaken ? unusedNumber(table, moment + SECOND_MS, numberAt) : number;
}

function threeRandomDigits(): string {
  // The draw runs from 0 to 999, and 7 becomes '007'.
  return String(randomInt(1000)).padStart(3, '0');
}
