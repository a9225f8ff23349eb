type MapLookupErrorKind = 'network' | 'timeout' | 'rate_limit' | 'not_found' | 'service' | 'cancelled';

/** Why the map provider gave no answer. Users are not told of a cancelled lookup. */
export class MapLookupError extends Error {
  readonly kind: MapLookupErrorKind;
  /** Whether the same lookup may succeed a little later. */
  readonly retryable: boolean;

  constructor(kind: MapLookupErrorKind, retryable = false) {
    super(kind);
    this.name = 'MapLookupError';
    this.kind = kind;
    this.retryable = retryable;
  }
}

export function mapLookupMessage(error: unknown): string {
  switch (error instanceof MapLookupError ? error.kind : 'service') {
    case 'network':
    case 'timeout':
      return 'Chưa lấy được địa chỉ. Vui lòng kiểm tra kết nối rồi thử lại.';
    case 'rate_limit':
      return 'Dịch vụ bản đồ đang giới hạn yêu cầu. Vui lòng thử lại sau.';
    case 'not_found':
      return 'Chưa tìm thấy địa chỉ tại vị trí này. Bạn có thể nhập địa chỉ hoặc chọn điểm khác trên bản đồ.';
    default:
      return 'Dịch vụ bản đồ tạm thời không phản hồi. Vui lòng thử lại sau.';
  }
}
