import { useEffect, useRef } from 'react';
import { usePagedList } from '@/core/screen/usePagedList';
import type { CodException } from '../model/codExceptionRecords';
import { deliveryCodExceptionService } from '../store/codExceptionService';

/** The reports about an order's money, read again with each new `version`. */
export function useDeliveryCodExceptions(orderId: string, version: string) {
  const list = usePagedList<CodException>({
    subject: orderId,
    readPage: (cursor, { signal }) => deliveryCodExceptionService.list(orderId, cursor, signal),
    failureText: 'Chưa tải được báo cáo ngoại lệ COD.',
  });

  const { readAgain } = list;
  const versionRead = useRef(version);
  useEffect(() => {
    if (versionRead.current === version) return;
    versionRead.current = version;
    void readAgain();
  }, [version, readAgain]);
  return list;
}
