/*
 * Asks Google's Routes API for public transport routes to a workplace and converts the answer to
 * the program's own shape. `pedirRotas` sends the request and maps failures to readable errors;
 * `lerRota` and `trechoDoPasso` then reduce each route to its rides, total time and walking time.
 * `rotasDeEnsaio` gives made-up routes for demonstration without calling the service.
 */
import { type CodigoDeErro, ErroDaNuvem } from '@nuvem/comum/erros'
import { type Ajustes, naoConfigurado } from '@nuvem/servidor/ajustes'
import type { ModoDeTransporte } from '../../tipos'
import type { PedidoDeRota, RotaDeTransporte, TrechoDaRota } from '../../transporte/rotaTransporte'

const CHAVE = 'ROTAS_CHAVE'
const ENDERECO = 'ROTAS_ENDERECO'
const ENDERECO_PADRAO = 'https://routes.googleapis.com/directions/v2:computeRoutes'
const PRAZO_MS = 20_000
/** Só o que se usa: o serviço cobra pelo que devolve. */
const CAMPOS = ['duration', 'legs.steps.travelMode', 'legs.steps.staticDuration', 'legs.steps.transitDetails']
  .map(campo => `routes.${campo}`)
  .join(',')

/**
 * The optional fields follow the answer: a walking step has no `transitDetails`, and a line may
 * lack either name.
 */
interface Passo {
  travelMode: string
  staticDuration?: string
  transitDetails?: {
    transitLine?: {
      name?: string
      nameShort?: string
      agencies?: { name?: string }[]
      vehicle?: { type?: string }
    }
  }
}
interface Resposta {
  routes?: { duration?: string; legs?: { steps?: Passo[] }[] }[]
  error?: { status?: string }
}

/**
 * Vehicle types missing from this table, buses among them, are read as `onibus` by
 * `trechoDoPasso`.
 */
const MODOS: Readonly<Record<string, ModoDeTransporte>> = {
  SUBWAY: 'metro',
  METRO_RAIL: 'metro',
  HEAVY_RAIL: 'trem',
  COMMUTER_TRAIN: 'trem',
  RAIL: 'trem',
  TRAM: 'vlt',
  LIGHT_RAIL: 'vlt',
  FERRY: 'barca',
}

/**
 * Keyed by the `status` in the service's error body; a status not listed becomes a generic
 * `unavailable`.
 */
const RECUSAS: Readonly<Record<string, [CodigoDeErro, string]>> = {
  RESOURCE_EXHAUSTED: ['resource-exhausted', 'A cota do serviço de rotas acabou por hoje.'],
  PERMISSION_DENIED: ['failed-precondition', `O serviço de rotas recusou a chave (ajuste ${CHAVE}).`],
  INVALID_ARGUMENT: ['invalid-argument', 'O serviço de rotas não entendeu o endereço. Confira a aba Endereço.'],
}

/**
 * Durations come as seconds with a suffix, which `parseFloat` ignores: `1530s` is 25.5 minutes and
 * rounds to 26. A missing duration counts as 0.
 */
const emMinutos = (duracao: string | undefined): number => Math.round(Number.parseFloat(duracao ?? '0') / 60)

function trechoDoPasso({ transitDetails }: Passo): TrechoDaRota {
  const { name = '', nameShort = '', agencies = [], vehicle } = transitDetails?.transitLine ?? {}
  // The short name, usually the number on the vehicle, is preferred; `||` also skips a blank one,
  // which `??` would keep.
  const linha = nameShort || name
  return {
    // O BRT chega do serviço como ônibus; o nome da linha é que o diz.
    modo: /\bBRT\b/i.test(`${name} ${nameShort}`) ? 'brt' : (MODOS[vehicle?.type ?? ''] ?? 'onibus'),
    linha,
    operadora: agencies[0]?.name ?? '',
  }
}

/**
 * Gives null for a route with no ride, such as one made on foot from end to end. Walking is
 * rounded step by step, so three stretches of 40 seconds add up to 3 minutes, not 2.
 */
function lerRota({ duration, legs = [] }: NonNullable<Resposta['routes']>[number]): RotaDeTransporte | null {
  const passos = legs.flatMap(({ steps = [] }) => steps)
  const trechos = passos.filter(({ travelMode }) => travelMode === 'TRANSIT').map(trechoDoPasso)
  const aPe = passos.filter(({ travelMode }) => travelMode === 'WALK')
  return trechos.length
    ? {
        trechos,
        duracaoMin: emMinutos(duration),
        caminhadaMin: aPe.reduce((soma, { staticDuration }) => soma + emMinutos(staticDuration), 0),
      }
    : null
}

/** Pede rotas de transporte público; a chave não sai do servidor. */
export async function pedirRotas(
  { variaveis }: Pick<Ajustes, 'variaveis'>,
  { origem, destinoLat, destinoLng, chegadaISO }: PedidoDeRota,
): Promise<RotaDeTransporte[]> {
  const chave = variaveis[CHAVE]
  // Fails before any request, naming the setting that has to be filled in.
  if (!chave) throw naoConfigurado('O serviço de rotas', CHAVE)
  // The status code isn't checked: an error answer from the service also has a JSON body, whose
  // `error` is handled below. A timeout, a network failure or a body that isn't JSON turns into
  // `SEM_RESPOSTA`, which has no entry in `RECUSAS` and so gets the generic message.
  const resposta = await fetch(variaveis[ENDERECO] || ENDERECO_PADRAO, {
    method: 'POST',
    signal: AbortSignal.timeout(PRAZO_MS),
    headers: { 'Content-Type': 'application/json', 'X-Goog-Api-Key': chave, 'X-Goog-FieldMask': CAMPOS },
    body: JSON.stringify({
      origin: { address: origem },
      destination: { location: { latLng: { latitude: destinoLat, longitude: destinoLng } } },
      travelMode: 'TRANSIT',
      arrivalTime: chegadaISO,
      computeAlternativeRoutes: true,
      languageCode: 'pt-BR',
      regionCode: 'BR',
    }),
  })
    .then((r): Promise<Resposta> => r.json())
    .catch((): Resposta => ({ error: { status: 'SEM_RESPOSTA' } }))
  if (resposta.error) {
    const [codigo, frase] = RECUSAS[resposta.error.status ?? ''] ?? ['unavailable', 'O serviço de rotas não respondeu.']
    throw new ErroDaNuvem(codigo, frase)
  }
  // `flatMap` with an empty list drops the routes `lerRota` turned into null; no routes at all
  // gives an empty list, not an error.
  return (resposta.routes ?? []).flatMap(rota => lerRota(rota) ?? [])
}

/** As rotas do ambiente de demonstração: sempre as mesmas para o mesmo endereço, e marcadas como ensaio. */
export function rotasDeEnsaio({ origem }: Pick<PedidoDeRota, 'origem'>): RotaDeTransporte[] {
  // Adds up the character codes, so the result depends on the text alone. For `AB`, 65 + 66 = 131:
  // the bus line is 431, its trip takes 55 + 11 = 66 minutes, and the train route 48 + 6 = 54.
  const semente = [...origem].reduce((soma, letra) => soma + letra.charCodeAt(0), 0)
  const linha = String(300 + (semente % 600))
  return [
    {
      trechos: [{ modo: 'onibus', linha, operadora: 'Ônibus municipal' }],
      duracaoMin: 55 + (semente % 30),
      caminhadaMin: 9,
    },
    {
      trechos: [
        { modo: 'trem', linha: 'Ramal Japeri', operadora: 'Trem' },
        { modo: 'metro', linha: 'Linha 2', operadora: 'Metrô' },
      ],
      duracaoMin: 48 + (semente % 25),
      caminhadaMin: 14,
    },
  ]
}
