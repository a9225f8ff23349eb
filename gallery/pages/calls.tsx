import { type ComponentProps, useEffect } from 'react';
import { TripContactActions } from '@/chat/calls/TripContactActions';
import { aCall } from '@/chat/calls/testCalls';
import { VoiceCallOverlay } from '@/chat/calls/VoiceCallOverlay';
import type { VoiceCall } from '@/chat/calls/voiceCall';
import { useVoiceCallStore } from '@/chat/calls/voiceCallStore';
import { useTripContactUnreadStore } from '@/chat/conversations/tripContactUnreadStore';
import { Button } from '@/ui/controls/Button';
import { GalleryNavigator } from '../GalleryNavigator';
import { Group, Groups } from '../Group';

export default function CallsPage() {
  return (
    <>
      <GalleryNavigator title="Liên hệ" screen={Calls} />
      <VoiceCallOverlay />
    </>
  );
}

const times = { connectedAt: '2027-01-31T01:30:00.000Z', serverNow: '2027-01-31T01:42:30.000Z' };
const CALLS: [title: string, call: Partial<VoiceCall>, sound?: object][] = [
  ['Cuộc gọi đến', {}],
  ['Tên dài', { driverName: 'Nguyễn Hoàng Phương Thảo Nguyên Công Tằng Tôn Nữ' }],
  ['Đang gọi', { callerRole: 'RIDER' }],
  ['Đang kết nối', { status: 'CONNECTING' }],
  ['Đang nói chuyện', { status: 'ACTIVE', ...times }],
  ['Tắt mic, loa ngoài', { status: 'ACTIVE', ...times }, { muted: true, speaker: true }],
];

const items = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `${index}`, createdAt: times.serverNow }));
const entry = (messages: number, calls: number) => ({
  conversationId: null,
  messages: items(messages),
  calls: items(calls),
  readThrough: null,
  fetchedAt: null,
});

function Calls() {
  useEffect(() => useTripContactUnreadStore.setState({ entries: { unread: entry(3, 1), many: entry(100, 12) } }), []);

  return (
    <Groups>
      <Group title="Nút liên hệ">
        <Actions rideId="unread" />
        <Actions rideId="many" labeled onDetailsPress={() => {}} />
        <Actions rideId="ride" labeled dense />
        <Actions rideId="unread" presentation="rider" />
        <Actions rideId="many" presentation="modern" onDetailsPress={() => {}} />
      </Group>
      <Group title="Cuộc gọi">
        {CALLS.map(([title, call, sound]) => (
          <Button
            key={title}
            variant="neutral"
            title={title}
            onPress={() => useVoiceCallStore.setState({ muted: false, speaker: false, ...sound, call: aCall(call) })}
          />
        ))}
      </Group>
    </Groups>
  );
}

const Actions = (props: Partial<ComponentProps<typeof TripContactActions>> & { rideId: string }) => (
  <TripContactActions peerLabel="tài xế" peerPhone={null} onOpenChat={() => {}} {...props} />
);
