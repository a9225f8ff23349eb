// The vehicles that drivers may choose by name. They can also write any other.
import type { DriverVehicleCategory } from './dossierRecords';

/**
 * One brand for one kind of vehicle. A maker of both has two entries: Honda is listed once with
 * its motorbikes and once with its cars. Within a kind, a brand needs a name and aliases that no
 * other entry uses, because the lookup stops at the first match and would never reach the second.
 */
export interface VehicleBrand {
  /**
   * Separates entries that share a name. The lookup filters by it before it compares names, so
   * 'Mercedes' written for a motorbike finds nothing.
   */
  category: DriverVehicleCategory;
  /**
   * The spelling that the picker offers as the option's value. A brand found through an alias also
   * leads here: 'Merc' gives the entry 'Mercedes-Benz'.
   */
  brand: string;
  /**
   * Offered in this order. Empty for a brand that has only older models, such as Daewoo. A name
   * need not be unique across brands: Lacetti stands under both Chevrolet and Daewoo, which works
   * because models are read from one brand's entry.
   */
  models: string[];
  /** Older models, offered after the current ones. */
  legacyModels: string[];
  /** Other names under which the brand is found. */
  aliases: string[];
}

/**
 * Builds an entry from two comma-separated texts. Both are plain strings side by side, so the
 * compiler does not notice if they are swapped: the current models come first, the older ones
 * second. An empty text stands for no models, and without aliases the list is empty rather than
 * undefined, because the lookup spreads it.
 */
const brand = (
  category: DriverVehicleCategory,
  name: string,
  models: string,
  legacyModels: string,
  aliases: string[] = [],
): VehicleBrand => ({ category, brand: name, models: names(models), legacyModels: names(legacyModels), aliases });

/**
 * Splits at commas and at line breaks, so that a long list can run over several lines of a
 * template string. In 'CT125,' followed by a new line and an indented 'CBR150R', the comma, the
 * break and the indentation are one separator, and neither name keeps a space. Spaces inside a
 * name stay, as in 'Super Cub C125', but a name cannot contain a comma. The filter is needed for
 * an empty text, which splits into one empty name: '' becomes an empty list.
 */
const names = (text: string) => text.split(/[,\s]*\n\s*|,\s*/).filter(Boolean);

/**
 * Built while the module loads, so it must stay below `brand` and `names`: both are constants and
 * cannot be called before their own lines have run. The order of the entries is the order in which
 * a picker receives the brands of a kind. `readonly` protects the array only, not the lists inside
 * an entry, which all callers share. When a current model is retired, moving its name to the
 * second text keeps it on offer, after the current ones.
 */
export const REGISTRATION_VEHICLE_BRANDS: readonly VehicleBrand[] = [
  brand(
    'bike',
    'Honda',
    `Wave Alpha, Wave RSX, Blade, Future, Vision, Air Blade, LEAD, SH, SH Mode, Vario, Winner R, Super Cub C125, CT125,
     CBR150R, ICON e:, CUV e:, UC3, GB350S, CB350 H’ness, CB500 Hornet, NX500, Rebel 500, Rebel 1100, CB650R, CBR650R,
     CB1000 Hornet, Transalp, Africa Twin, Gold Wing`,
    `Wave, Dream, Super Dream, Future Neo, Wave S, Wave 110, Click, Sonic, Winner, Winner X, PCX, Spacy, SH 300i`,
  ),
  brand(
    'bike',
    'Yamaha',
    `Sirius, Sirius FI, Jupiter Finn, Exciter 155, PG-1, Janus, FreeGo, Grande, Lexi, NVX, NEO’s, XS155R, MT-15, MT-03,
     MT-07, MT-09, YZF-R15, YZF-R3, YZF-R7, Tracer 9, TMAX`,
    `Jupiter, Taurus, Nouvo, Exciter 135, Exciter 150, Latte, Acruzo, Luvias, Mio, Nozza, FZ150i, TFX150`,
  ),
  brand(
    'bike',
    'Suzuki',
    'Raider R150, Satria F150, Burgman Street, GSX-S150, V-Strom 250SX, GSX-8S, Hayabusa',
    `Viva, Smash, Best, Sport, Axelo, Hayate, Address, Impulse, Sky Drive, GD110, GN125, GSX-R150,
     Intruder 150`,
  ),
  brand(
    'bike',
    'SYM',
    'Elegant, Galaxy, Angela, Attila, Shark, Priti, Passing, StarX, Tuscany, Husky',
    'Magic, Star, Star SR, Elizabeth, Excel, Joyride, Abela',
  ),
  brand('bike', 'Piaggio', 'Liberty, Medley, Beverly', 'Fly, Zip, X7'),
  brand('bike', 'Vespa', 'Sprint, Primavera, GTS, 946', 'LX, LXV, S, PX', ['Piaggio Vespa']),
  brand(
    'bike',
    'VinFast',
    'Evo, Evo Lite, Evo Grand, Feliz, Feliz II, Klara Neo, Vento, Vento Neo, Theon, Motio, Verox, Viper',
    'Klara, Klara S, Klara A2, Ludo, Impes, Tempest, Evo 200, Feliz S, Vento S, Theon S',
  ),
  brand(
    'bike',
    'Dat Bike',
    'Quantum S1, Quantum S2, Quantum S3, ERA E1, ERA E2',
    'Quantum, Weaver, Weaver 200, Weaver++',
    ['DatBike'],
  ),
  brand('bike', 'Yadea', 'Odora, Odora S, Orla, Oris, Ocean, Osta, Velax, Vekoo, Voltguard, Xmen Neo, Xzone', ''),
  brand('bike', 'Kymco', 'Like, Candy Hermosa, Visar, K-Pipe, People', 'Candy, Jockey, Many, Solona'),
  brand('bike', 'Pega', 'NewTech, eSH, AuraS, Cap A2, X-Men', 'Aura, Zinger, Zoomer'),
  brand('bike', 'Dibao', 'Pansy S, Pansy XR, Jeek One, Type R', ''),

  brand(
    'car',
    'Toyota',
    `Wigo, Vios, Raize, Yaris Cross, Corolla Altis, Corolla Cross, Camry, Avanza Premio, Veloz Cross, Innova Cross,
     Fortuner, Hilux, Land Cruiser, Land Cruiser Prado, Alphard, Hiace`,
    'Innova, Avanza, Yaris, Rush, Corolla, Zace, Granvia, Sienna, RAV4',
  ),
  brand(
    'car',
    'Hyundai',
    'Grand i10, Accent, Elantra, Venue, Creta, Tucson, Santa Fe, Palisade, Stargazer, Custin, Ioniq 5, Solati',
    'i10, i20, i30, Getz, Avante, Verna, Sonata, Kona, Starex',
  ),
  brand(
    'car',
    'Kia',
    'Morning, Soluto, K3, K5, Sonet, Seltos, Carens, Sportage, Sorento, Carnival, EV6, EV9',
    'Cerato, Forte, Rio, Spectra, Pride, Optima, Rondo, Sedona',
  ),
  brand('car', 'Mazda', 'Mazda2, Mazda3, Mazda6, CX-3, CX-30, CX-5, CX-8, BT-50, MX-5', '323, 626, Premacy, CX-9', [
    'Mazda Motors',
  ]),
  brand(
    'car',
    'Mitsubishi',
    'Attrage, Xforce, Xpander, Xpander Cross, Destinator, Outlander, Pajero Sport, Triton',
    'Mirage, Lancer, Grandis, Jolie, Zinger, Pajero',
  ),
  brand('car', 'Honda', 'City, Civic, HR-V, BR-V, CR-V', 'Accord, Jazz, Brio'),
  brand(
    'car',
    'Ford',
    'Territory, Everest, Explorer, Ranger, Transit, Mustang Mach-E',
    'EcoSport, Fiesta, Focus, Escape, Laser, Mondeo, Tourneo',
  ),
  brand(
    'car',
    'VinFast',
    `VF 2, VF 3, VF 5, VF 6, VF 7, VF 8, VF 9, VF MPV 7, Minio Green, Herio Green, Nerio Green, Limo Green, EC Van`,
    'VF e34, Fadil, Lux A2.0, Lux SA2.0, President',
  ),
  brand('car', 'Suzuki', 'Swift, Fronx, XL7, Jimny, Carry, Eeco', 'Ertiga, Ciaz, Celerio, Vitara, Wagon R, APV'),
  brand('car', 'Nissan', 'Almera, Kicks, Navara', 'Sunny, Teana, Tiida, Grand Livina, Juke, Terra, X-Trail'),
  brand('car', 'MG', 'MG5, MG7, ZS, HS, RX5, G50, MG4 EV, Cyberster', 'MG3', ['Morris Garages']),
  brand('car', 'Peugeot', '2008, 3008, 408, 5008, Traveller', '208, 308, 508'),
  brand('car', 'BYD', 'Dolphin, Atto 2, Atto 3, Seal, Seal 5, Sealion 6, Sealion 8, Han, M6, M9', ''),
  brand('car', 'Geely', 'Coolray, Monjaro, EX2, EX5', ''),
  brand('car', 'Omoda', 'C5, C7, C9', '', ['Chery Omoda']),
  brand('car', 'Jaecoo', 'J5, J7, J8', ''),
  brand('car', 'Škoda', 'Slavia, Kushaq, Karoq, Kodiaq', '', ['Skoda']),
  brand('car', 'Isuzu', 'D-Max, mu-X', 'Hi-Lander, Trooper'),
  brand('car', 'Subaru', 'Crosstrek, Forester, Outback, WRX, BRZ', 'XV, Impreza, Legacy'),
  brand('car', 'Volkswagen', 'Golf, Tiguan, Teramont, Teramont X, Touareg, Viloran', 'Polo, Passat, Jetta, T-Cross', [
    'VW',
  ]),
  brand(
    'car',
    'Mercedes-Benz',
    'C-Class, E-Class, S-Class, CLA, GLC, GLE, GLS, G-Class, V-Class, EQS, EQS SUV',
    'A-Class, B-Class, GLA, GLB, GLK, EQB, EQE, Vito',
    ['Mercedes', 'Merc'],
  ),
  brand(
    'car',
    'BMW',
    '3 Series, 4 Series, 5 Series, 7 Series, X1, X3, X4, X5, X6, X7, Z4, i4, i7, iX, iX3',
    '1 Series, 2 Series',
  ),
  brand('car', 'Audi', 'A4, A6, A7, A8, Q2, Q3, Q5, Q7, Q8, Q8 e-tron, e-tron GT', 'A1, A3, A5'),
  brand('car', 'Lexus', 'IS, ES, LS, NX, RX, GX, LX, LM', ''),
  brand('car', 'Volvo', 'XC40, XC60, XC90, S90, V60, EC40, EX30, EX90', 'S60, V40'),
  brand('car', 'GAC', 'GS3 Emzoom, GS8, M6 Pro, M8, Aion Y Plus, Aion ES', '', ['GAC Motor']),
  brand('car', 'Wuling', 'Mini EV, Bingo', 'HongGuang'),
  brand('car', 'Chevrolet', '', 'Spark, Aveo, Cruze, Orlando, Captiva, Trax, Trailblazer, Colorado, Vivant, Lacetti'),
  brand('car', 'Daewoo', '', 'Matiz, Lanos, Nubira, Lacetti, Gentra, Magnus, Leganza, Cielo'),
  brand('car', 'Daihatsu', '', 'Charade, Terios, Citivan'),
  brand('car', 'Renault', '', 'Logan, Sandero, Megane, Duster, Koleos'),
];
