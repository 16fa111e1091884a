import type { POSBridge } from './bridge/pos-bridge';
import type {
  ChargeInput,
  ChargeResult,
  LocalChange,
  LocalIdMappings,
  LocalPricingRequest,
  LocalQuote,
  OfflineSnapshot,
  Order,
  OrderLine,
  PosData,
} from './shared/records';

/** Page-global objects that others already read but whose scripts aren't built yet, with the least they rely on. */
declare global {
  /* Prices orders on a register that works from its own database. */
  var KuvoLocalPricing: { quote(order: LocalPricingRequest): LocalQuote } | undefined;

  /* When a register that works from its own database catches up with the service. */
  var KuvoLocalMaintenance:
    | {
        due(register: {
          now: number;
          lastCheck: number;
          lastInput: number;
          local: boolean;
          online: boolean;
          visible: boolean;
          slow: boolean;
          busy: boolean;
          mainReachable: boolean;
        }): boolean;
      }
    | undefined;

  /* Splitting a bill. */
  var NalvoCheckoutSplit:
    | {
        /** The least of a line that one guest can take. */
        quantityStep(line: OrderLine): number;
        /** Both bills after a split, priced on the device; fails where only the service can price them. */
        offlinePreview(
          order: Order | undefined,
          data: PosData,
          body: object,
          options: SplitPreviewOptions,
        ): { source: Order; separated: Order };
      }
    | undefined;

  /* The register's operation screens. */
  var NalvoPosOperations:
    | {
        closeShift(): Promise<void>;
        mount(view: { view: string; data: PosData | null; signal: AbortSignal | null }): void;
      }
    | undefined;

  /* Pictures of the item editor, and those that wait to be saved. */
  var NalvoItemPictures:
    | {
        snapshot(form: HTMLFormElement): { files: File[]; removedIds?: number[] } | null | undefined;
        cleanup(form: HTMLFormElement): void;
      }
    | undefined;

  /* The assistant's voice. */
  var KuvoCompanion:
    | {
        animate(
          element: HTMLElement,
          options: { label: string; skipLabel: string; reserveSpace: boolean },
        ): { finish: () => void; cancel: () => void };
      }
    | undefined;

  /* The wording of reports, by language and English text. */
  var NalvoReportSummaryLabels: ReportLabels | undefined;
  var NalvoWorkspaceReportLabels: ReportLabels | undefined;
  /* The device's register database, as the saved copy of the outlet. */
  var KuvoLocalPos:
    | {
        read(bridge: POSBridge): Promise<OfflineSnapshot | null>;
        save(bridge: POSBridge, snapshot: OfflineSnapshot): Promise<object>;
        /** The service's ids of an order that the device made, and that order under its own ids. */
        acknowledgements(local: Order, service: Order): LocalIdMappings;
        acknowledgedOrder(local: Order, service: Order): LocalChange[];
      }
    | undefined;
}

interface SplitPreviewOptions {
  calculate: ((input: ChargeInput) => ChargeResult) | undefined;
  canSplit: boolean;
  canReadFees: boolean;
  canReadPromotions: boolean;
  /** The lines may have been made on the device. */
  allowLocalIds: boolean;
  capturedAt: number;
  mutationId: string;
  /** Ids of the new bill and of its lines. */
  localId: number;
  localLineId(index: number): number;
}

type ReportLabels = Readonly<Partial<Record<'id' | 'zh-CN', Readonly<Record<string, string>>>>>;
