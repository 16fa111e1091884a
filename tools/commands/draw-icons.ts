/*
 * Renders each navigation picture as SVG in a browser and saves a screenshot of it under the file
 * name that the navigation uses. One page serves all of them: its viewport is exactly the size of
 * a picture, and each drawing replaces the one before. The shapes are chosen here, while the file
 * names come from the navigation.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import {
  Armchair,
  BadgePercent,
  BookOpen,
  BriefcaseBusiness,
  ChartColumn,
  ChefHat,
  Contact,
  HandCoins,
  type IconNode,
  LayoutDashboard,
  NotebookPen,
  PackageSearch,
  Settings,
  Store,
  Truck,
  Users,
  Wheat,
} from 'lucide';
import { chromium } from 'playwright-core';
import { icon } from '../../src/shared/page/icon';
import { NAVIGATION_PICTURES } from '../../src/shell/navigation/navigation-icons';
import { findChromium } from '../testing/chromium';

const FOLDER = 'src/shell/assets/backoffice-menu-icons';
/** Four times the size at which they are shown, for sharp lines on any screen. */
const SIZE = 80;
const INK = '#547086';

/**
 * Keyed by the navigation's own names, so a picture added there without a shape here fails the
 * type check.
 */
const SHAPES: Record<keyof typeof NAVIGATION_PICTURES, IconNode> = {
  dashboard: LayoutDashboard,
  report: ChartColumn,
  library: BookOpen,
  tables: Armchair,
  online: Store,
  member: Users,
  promotion: BadgePercent,
  business: BriefcaseBusiness,
  bookkeeping: NotebookPen,
  receivables: HandCoins,
  ingredient: Wheat,
  tracking: PackageSearch,
  employees: Contact,
  settings: Settings,
  kitchen: ChefHat,
  delivery: Truck,
};

/** Draws the pictures of the back office's navigation. */
export default async function drawIcons(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } });
    for (const [name, file] of Object.entries(NAVIGATION_PICTURES)) {
      await page.setContent(`<style>
        body { margin: 0; }
        svg { display: block; width: ${SIZE}px; fill: none; stroke: ${INK}; stroke-width: 1.8; stroke-linecap: round; stroke-linejoin: round; }
      </style>${icon(SHAPES[name as keyof typeof SHAPES])}`);
      // Without omitBackground the browser would put white behind the lines.
      await page.screenshot({ path: join(FOLDER, file), omitBackground: true });
    }
  } finally {
    await browser.close();
  }
  console.log(`Drew ${Object.keys(SHAPES).length} pictures into ${FOLDER}.`);
}
