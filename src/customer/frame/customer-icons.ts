import { AlarmClock, MapPin, ShoppingBag, Star, Truck, Users, X } from 'lucide';
import type { Markup } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';

const SHAPES = {
  close: X,
  queue: Users,
  reserve: AlarmClock,
  order: ShoppingBag,
  delivery: Truck,
  location: MapPin,
  star: Star,
};

/** The bag stands for whatever has no icon of its own. */
export function customerIcon(name: string): Markup {
  return icon(SHAPES[name as keyof typeof SHAPES] ?? SHAPES.order);
}
