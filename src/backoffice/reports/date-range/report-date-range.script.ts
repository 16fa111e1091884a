/*
 * Puts the functions of the date range on `globalThis` as one object, for scripts that don't
 * import the modules.
 */
import { applyValues, mount } from './report-date-range';
import { preset, rangeLabel, today, validTime, values } from './report-date-range-model';
import { render } from './report-date-range-panel';
import { copy } from './report-date-range-texts';

const reportDateRange = { mount, values, applyValues, render, preset, today, validTime, rangeLabel, copy };
globalThis.NalvoReportDateRange = reportDateRange;

/**
 * Undefined until this script has run, so the type makes callers check first.
 */
declare global {
  var NalvoReportDateRange: typeof reportDateRange | undefined;
}
