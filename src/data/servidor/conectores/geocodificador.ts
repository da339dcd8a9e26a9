/*
 * Turns an address into positions, or a position into addresses, through the Google geocoding
 * service. Both methods go through `perguntar`, which adds the key, applies the time limit and
 * turns refusals into `ErroDaNuvem`; `partesDe` then maps the components of each result to
 * Brazilian address parts. Finding nothing yields an empty list, not an error.
 */
import { type CodigoDeErro, ErroDaNuvem } from '@nuvem/comum/erros'
import { type Ajustes, naoConfigurado } from '@nuvem/servidor/ajustes'
import {
  arredondarGraus,
  comNumeroNaFrente,
  numeroConfere,
  type PartesDoEndereco,
  type ResultadoDeEndereco,
} from '../../endereco/endereco'
import type { ResultadoDaPosicao } from '../../endereco/geocodeGoogle'

const CHAVE = 'GEOCODIFICADOR_CHAVE'
const ENDERECO = 'GEOCODIFICADOR_ENDERECO'
const ENDERECO_PADRAO = 'https://maps.googleapis.com/maps/api/geocode/json'
const PRAZO_MS = 10_000

interface Achado {
  formatted_address: string
  geometry: { location: { lat: number; lng: number } }
  address_components: { long_name: string; short_name: string; types: string[] }[]
}
interface Resposta {
  status: string
  results?: Achado[]
}

/**
 * Statuses with a known cause. What is not listed falls to `unavailable` in `perguntar`.
 */
const RECUSAS: Partial<Record<string, [CodigoDeErro, string]>> = {
  OVER_QUERY_LIMIT: ['resource-exhausted', 'A cota do geocodificador acabou.'],
  OVER_DAILY_LIMIT: ['resource-exhausted', 'A cota do geocodificador acabou.'],
  REQUEST_DENIED: ['failed-precondition', `O geocodificador recusou a chave (ajuste ${CHAVE}).`],
  INVALID_REQUEST: ['invalid-argument', 'O geocodificador não entendeu o endereço.'],
}

function partesDe({ address_components: componentes }: Achado): PartesDoEndereco {
  // The order of the arguments is the priority, not the order of the components: a
  // `sublocality_level_1` wins over a `neighborhood` that comes earlier in the answer.
  const achar = (...tipos: string[]) =>
    tipos.map(tipo => componentes.find(c => c.types.includes(tipo))).find(componente => componente !== undefined)
  return {
    logradouro: achar('route')?.long_name ?? '',
    numero: achar('street_number')?.long_name ?? '',
    bairro: achar('sublocality_level_1', 'sublocality', 'neighborhood')?.long_name ?? '',
    cep: achar('postal_code')?.long_name ?? '',
    municipio: achar('administrative_area_level_2', 'locality')?.long_name ?? '',
    uf: achar('administrative_area_level_1')?.short_name ?? '',
  }
}

/** Fala com o serviço de geocodificação; a chave não sai do servidor, nem nas mensagens de erro. */
export function abrirGeocodificador({ variaveis }: Pick<Ajustes, 'variaveis'>) {
  const chave = variaveis[CHAVE]

  async function perguntar(parametros: Record<string, string>): Promise<Achado[]> {
    // Checked at each question and not on opening, so a server without the key can still create
    // the geocoder.
    if (!chave) throw naoConfigurado('O geocodificador', CHAVE)
    // `language` and `key` come after the spread, so a caller's parameters cannot replace them.
    const busca = new URLSearchParams({ ...parametros, language: 'pt-BR', key: chave })
    // The outcome is read from `status` in the body, not from the HTTP code. A network failure,
    // the time limit or a body that is not JSON all become `SEM_RESPOSTA`, and the original error
    // is dropped, so the URL with the key in it does not travel in a message.
    const resposta = await fetch(`${variaveis[ENDERECO] || ENDERECO_PADRAO}?${busca}`, {
      signal: AbortSignal.timeout(PRAZO_MS),
    })
      .then((r): Promise<Resposta> => r.json())
      .catch((): Resposta => ({ status: 'SEM_RESPOSTA' }))
    if (resposta.status === 'OK' || resposta.status === 'ZERO_RESULTS') return resposta.results ?? []
    const [codigo, frase] = RECUSAS[resposta.status] ?? ['unavailable', 'O geocodificador não respondeu.']
    throw new ErroDaNuvem(codigo, frase)
  }

  return {
    async doEndereco(endereco: string, numero?: string): Promise<ResultadoDeEndereco[]> {
      const achados = await perguntar({ address: endereco, region: 'br', components: 'country:BR' })
      // `comNumeroNaFrente` receives results already marked with whether they have a house number
      // and whether it agrees with the requested one.
      return comNumeroNaFrente(
        achados.map(achado => {
          const partes = partesDe(achado)
          const { lat, lng } = achado.geometry.location
          // A missing street number arrives from `partesDe` as an empty string, which is what
          // `temNumero` tests.
          return {
            label: achado.formatted_address,
            lat: arredondarGraus(lat),
            lng: arredondarGraus(lng),
            temNumero: partes.numero !== '',
            numeroConfere: numeroConfere(partes.numero, numero),
            partes,
          }
        }),
      )
    },
    async daPosicao(lat: number, lng: number): Promise<ResultadoDaPosicao[]> {
      const achados = await perguntar({ latlng: `${lat},${lng}` })
      return achados.map(achado => ({ endereco: achado.formatted_address, partes: partesDe(achado) }))
    },
  }
}
