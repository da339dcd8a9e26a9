import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Ajustes } from '@nuvem/servidor/ajustes'
import type { Posicao } from '../../posicao'

const ENDERECO_PADRAO = 'https://roads.googleapis.com/v1/snapToRoads'
const PRAZO_MS = 20_000
/** O serviço não aceita mais do que isto por consulta. */
const POR_CONSULTA = 100
/** Cada pedaço repete o fim do anterior: sem isso, a emenda podia cair noutra rua. */
const REPETIDOS = 10

interface PontoNaVia {
  location: { latitude: number; longitude: number }
  /** Qual dos pontos mandados é este; o que o serviço acrescentou para seguir a curva da rua não tem. */
  originalIndex?: number
}
interface Resposta {
  snappedPoints?: PontoNaVia[]
  error?: { status?: string }
}

const RECUSAS: Readonly<Record<string, string>> = {
  RESOURCE_EXHAUSTED: 'a cota do serviço de vias acabou',
  PERMISSION_DENIED: 'o serviço de vias recusou a chave',
}

export function emPedacos(pontos: readonly Posicao[]): Posicao[][] {
  const pedacos = [pontos.slice(0, POR_CONSULTA)]
  for (let fim = POR_CONSULTA; fim < pontos.length; fim += POR_CONSULTA - REPETIDOS)
    pedacos.push(pontos.slice(fim - REPETIDOS, fim - REPETIDOS + POR_CONSULTA))
  return pedacos
}

/** Nulo sem a chave do serviço, que não sai do servidor. */
export function abrirServicoDeVias({ variaveis }: Pick<Ajustes, 'variaveis'>) {
  const chave = variaveis.ROTAS_CHAVE
  if (!chave) return null

  async function perguntar(pontos: readonly Posicao[]): Promise<PontoNaVia[]> {
    const path = pontos.map(({ lat, lng }) => `${lat},${lng}`).join('|')
    const busca = new URLSearchParams({ path, interpolate: 'true', key: chave! })
    const resposta = await fetch(`${variaveis.VIAS_ENDERECO || ENDERECO_PADRAO}?${busca}`, {
      signal: AbortSignal.timeout(PRAZO_MS),
    })
      .then((r): Promise<Resposta> => r.json())
      .catch((): Resposta => ({ error: {} }))
    if (resposta.error)
      throw new ErroDaNuvem('unavailable', RECUSAS[resposta.error.status ?? ''] ?? 'o serviço de vias não respondeu')
    return resposta.snappedPoints ?? []
  }

  /** O caminho pelas ruas; vazio quando não há rua perto de ponto nenhum. */
  return async (pedacos: readonly Posicao[][]): Promise<Posicao[]> => {
    const respostas = await Promise.all(pedacos.map(perguntar))
    if (!respostas.some(naVia => naVia.length)) return []
    return respostas.flatMap((naVia, i) => {
      const jaContados = i ? REPETIDOS : 0
      // Longe de qualquer rua (um pátio, um parque) vale o que o GPS mediu.
      if (!naVia.length) return pedacos[i]!.slice(jaContados)
      const novos = naVia.findLastIndex(({ originalIndex = Infinity }) => originalIndex < jaContados) + 1
      return naVia.slice(novos).map(({ location }) => ({ lat: location.latitude, lng: location.longitude }))
    })
  }
}
