/*
 * Turns the stops of an escort into a road route, stores it on the mission and returns the
 * sentence to show. The stops are read first and the routes service is asked outside the
 * transaction. A short transaction then opens the escort again and writes the route only if its
 * stops are still the same. When there is no usable answer, straight lines between the stops are
 * stored instead, and the message says why.
 */
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import type { Ajustes } from '@nuvem/servidor/ajustes'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Posicao } from '@/data/mapa/posicao'
import { afinarRota, CORREDOR_SEM_VIGIA, paradasDaRota, rotaReta } from '../rota'
import type { Escolta } from '../tipos'
import { abrirEscolta, caminhoDaEscolta } from './abrirEscolta'

const ENDERECO_PADRAO = 'https://routes.googleapis.com/directions/v2:computeRoutes'
const PRAZO_MS = 20_000
/**
 * The service sends back only the fields named here, so a field added to Resposta must be added to
 * this list too.
 */
const CAMPOS = 'routes.distanceMeters,routes.duration,routes.polyline.geoJsonLinestring'

interface Resposta {
  routes?: {
    distanceMeters?: number
    duration?: string
    polyline?: { geoJsonLinestring?: { coordinates?: [lng: number, lat: number][] } }
  }[]
}

const noMapa = ({ lat, lng }: Posicao) => ({ location: { latLng: { latitude: lat, longitude: lng } } })

async function perguntar(
  endereco: string,
  chave: string,
  paradas: readonly Posicao[],
): Promise<Escolta['rota'] | null> {
  const resposta: Resposta = await fetch(endereco, {
    method: 'POST',
    signal: AbortSignal.timeout(PRAZO_MS),
    headers: { 'Content-Type': 'application/json', 'X-Goog-Api-Key': chave, 'X-Goog-FieldMask': CAMPOS },
    body: JSON.stringify({
      origin: noMapa(paradas[0]!),
      destination: noMapa(paradas.at(-1)!),
      intermediates: paradas.slice(1, -1).map(noMapa),
      travelMode: 'DRIVE',
      polylineEncoding: 'GEO_JSON_LINESTRING',
      // O traçado resumido corta as curvas de uma serra por fora do corredor.
      polylineQuality: 'HIGH_QUALITY',
      regionCode: 'BR',
    }),
  })
    .then(r => r.json())
    .catch(() => ({}))
  // A network error, the timeout or a body that is not JSON has become an empty object by now, so
  // all of them lead to the same null as an answer with no route.
  const [rota] = resposta.routes ?? []
  const pontos = rota?.polyline?.geoJsonLinestring?.coordinates ?? []
  // The HTTP status is not looked at: an error body in JSON has no routes and ends here. Fewer
  // than two points do not make a line.
  if (!rota || pontos.length < 2) return null
  // GeoJSON puts longitude first and the escort keeps latitude first, so [-46.6, -23.5] is stored
  // as [-23.5, -46.6]. The duration comes as text such as "1234s", and parseInt stops at the
  // letter and gives 1234; missing text gives NaN, which becomes null.
  return {
    pontos: afinarRota(pontos.map(([lng, lat]) => [lat, lng])),
    distanciaM: rota.distanceMeters ?? null,
    duracaoS: Number.parseInt(rota.duration ?? '', 10) || null,
    fonte: 'google',
  }
}

/** O caminho pelas estradas; sem o serviço, as retas entre as paradas, que a frase diz. */
async function tracarRota(
  { variaveis }: Pick<Ajustes, 'variaveis'>,
  paradas: readonly Posicao[],
): Promise<{ rota: Escolta['rota']; mensagem: string }> {
  const chave = variaveis.ROTAS_CHAVE
  const rota = chave ? await perguntar(variaveis.ROTAS_ENDERECO || ENDERECO_PADRAO, chave, paradas) : null
  if (rota) return { rota, mensagem: 'Rota traçada.' }
  const porque = chave ? 'o serviço de rotas não respondeu' : 'o serviço de rotas não está configurado'
  return { rota: rotaReta(paradas), mensagem: `Rota traçada em linha reta: ${porque}. ${CORREDOR_SEM_VIGIA}` }
}

/** Traça e guarda a rota da missão; responde a frase a dizer. */
export async function tracarRotaDaMissao(
  { banco, ator, ajustes }: Pick<Contexto, 'banco' | 'ator' | 'ajustes'>,
  escoltaId: string,
): Promise<string> {
  const paradas = paradasDaRota(await abrirEscolta(banco, ator, escoltaId, 'central'))
  recusarSe(!paradas.length && 'Marque a origem e o destino no mapa antes de traçar a rota.')
  // This can take up to the full 20 seconds, so it stays outside the transaction below.
  const { rota, mensagem } = await tracarRota(ajustes, paradas)
  await banco.transacao(async t => {
    const agora = await abrirEscolta(t, ator, escoltaId, 'central')
    // The route was computed for the stops read at the start. If someone moved the destination
    // meanwhile, storing it would leave the mission with a route to the old place.
    recusarSe(!iguais(paradas, paradasDaRota(agora)) && 'O caminho mudou enquanto a rota se traçava. Trace de novo.')
    t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), { rota })
  })
  return mensagem
}
