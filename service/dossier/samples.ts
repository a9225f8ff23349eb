// Pictures that show drivers how to photograph their papers. All are drawings of made-up people and vehicles.
import type { VehicleCategory } from './fieldKinds.ts';

type Images = Record<string, string>; // label by id, which is also the name of the file

const person: Record<string, Images> = {
  portraitWaist: { 'portrait-waist': 'Ảnh chân dung' },
  licenseFront: { 'license-front': 'Bằng lái mặt trước' },
  licenseBack: { 'license-back': 'Bằng lái mặt sau' },
  healthCert: {
    'health-certificate-1': 'Giấy khám sức khỏe, trang 1',
    'health-certificate-2': 'Giấy khám sức khỏe, trang 2',
    'health-certificate-3': 'Giấy khám sức khỏe, trang 3',
  },
  criminalRecord: { 'criminal-record': 'Lý lịch tư pháp' },
  vehicleRegistrationCert: {
    'vehicle-registration': 'Giấy đăng ký xe mặt trước',
    'vehicle-registration-back': 'Giấy đăng ký xe mặt sau',
  },
  vehicleUsageRights: { 'vehicle-usage-rights': 'Giấy ủy quyền sử dụng xe' },
};

const SAMPLES: Record<VehicleCategory, Record<string, Images>> = {
  car: {
    ...person,
    carVehiclePhotos: {
      'car-front': 'Trước xe',
      'car-rear': 'Sau xe',
      'car-side': 'Bên trái xe',
      'car-side-right': 'Bên phải xe',
    },
    vehicleInspectionCert: {
      'vehicle-inspection-upper': 'Giấy đăng kiểm, phần trên',
      'vehicle-inspection-lower': 'Giấy đăng kiểm, phần dưới',
    },
    compulsoryCivilLiabilityInsurance: {
      'liability-insurance-front': 'Bảo hiểm TNDS mặt trước',
      'liability-insurance-back': 'Bảo hiểm TNDS mặt sau',
    },
    coopMemberPayment: { 'cooperative-member-confirmation': 'Giấy xác nhận xã viên' },
    coopRegistrationCert: {
      'cooperative-registration': 'Giấy đăng ký HTX',
      'transport-business-license': 'Giấy phép kinh doanh vận tải',
    },
    coopTransportConfirm: { 'cooperative-transport-order': 'Hợp đồng gắn xe' },
    contractVehicleBadge: { 'contract-vehicle-badge': 'Phù hiệu xe hợp đồng' },
  },
  bike: {
    ...person,
    bikeVehiclePhotos: {
      'bike-front': 'Trước xe',
      'bike-rear': 'Sau xe',
      'bike-side': 'Bên trái xe',
      'bike-side-right': 'Bên phải xe',
    },
    bikeCompulsoryCivilLiabilityInsurance: {
      'bike-liability-insurance-front': 'Bảo hiểm TNDS mặt trước',
      'bike-liability-insurance-back': 'Bảo hiểm TNDS mặt sau',
    },
  },
};

export const sampleDocuments = (category: VehicleCategory) =>
  Object.entries(SAMPLES[category]).map(([documentKey, images]) => ({
    documentKey,
    images: Object.entries(images).map(([id, label]) => ({ id, label })),
  }));

/** The files of the pictures of one document, in their order. */
export const sampleFiles = (category: VehicleCategory, documentKey: string) =>
  Object.keys(SAMPLES[category][documentKey] ?? {}).map(sampleFile);

export const sampleFile = (id: string) => `dossier/${id}.png`;

export const hasSample = (category: VehicleCategory, id: string) =>
  Object.values(SAMPLES[category]).some((images) => Object.hasOwn(images, id));
