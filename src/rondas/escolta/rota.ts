import { julgarDistancia, type OndeEsta, TOLERANCIAS } from '@/data/mapa/lugar'
import { distanciaEmMetros, type Posicao } from '@/data/mapa/posicao'
import type { Escolta, LugarDaEscolta } from './tipos'

type Par = [lat: number, lng: number]

const METROS_POR_GRAU = 111_320

/** A distância de uma posição ao trecho mais perto da rota; nulo sem rota. Numa rota, a Terra ainda é plana. */
export function distanciaDaRota({ lat, lng }: Posicao, rota: readonly Par[]): number | null {
  if (rota.length < 2) return null
  const porLng = METROS_POR_GRAU * Math.cos((lat * Math.PI) / 180)
  const aqui = ([aLat, aLng]: Par) => [(aLng - lng) * porLng, (aLat - lat) * METROS_POR_GRAU] as const
  let menor = Number.POSITIVE_INFINITY
  for (let i = 1; i < rota.length; i++) {
    const [x, y] = aqui(rota[i - 1]!)
    const [fimX, fimY] = aqui(rota[i]!)
    const dx = fimX - x
    const dy = fimY - y
    const tamanho = dx * dx + dy * dy
    const t = tamanho ? Math.min(1, Math.max(0, -(x * dx + y * dy) / tamanho)) : 0
    menor = Math.min(menor, Math.hypot(x + t * dx, y + t * dy))
  }
  return Math.round(menor)
}

/** De uma reta entre duas cidades a estrada afasta-se por quilômetros: sair dela não quer dizer nada. */
export const corredorVigiado = ({ fonte }: Pick<Escolta['rota'], 'fonte'>): boolean => fonte !== 'reta'
export const CORREDOR_SEM_VIGIA = 'Em linha reta, o corredor não é vigiado.'

/** A largura do corredor é a da faixa inteira. */
export const julgarCorredor = (distRotaM: number, corredorM: number, precisaoM: number): OndeEsta =>
  julgarDistancia(distRotaM, corredorM / 2, precisaoM, TOLERANCIAS.corredor)

const noMapa = <L extends LugarDaEscolta>(lugar: L): lugar is L & Posicao => lugar.lat !== null && lugar.lng !== null

/** Da origem ao destino, passando pelos pontos que estão no mapa. */
export const paradasDaRota = ({
  origem,
  pontos,
  destino,
}: Pick<Escolta, 'origem' | 'pontos' | 'destino'>): Posicao[] =>
  noMapa(origem) && noMapa(destino)
    ? [origem, ...pontos, destino].filter(noMapa).map(({ lat, lng }) => ({ lat, lng }))
    : []

export function rotaReta(paradas: readonly Posicao[]): Escolta['rota'] {
  const distanciaM = paradas.slice(1).reduce((soma, p, i) => soma + distanciaEmMetros(paradas[i]!, p), 0)
  return {
    pontos: paradas.map(({ lat, lng }) => [lat, lng]),
    distanciaM: Math.round(distanciaM),
    duracaoS: null,
    fonte: 'reta',
  }
}

export const ROTA_POR_TRACAR: Escolta['rota'] = { pontos: [], distanciaM: null, duracaoS: null, fonte: '' }

/** Bem menos que a meia largura do corredor. */
const DESVIO_DO_TRACADO_M = 100

/**
 * O registro da missão vai a cada tela a cada nova posição: do traçado ficam as curvas que o corredor precisa, e das retas
 * só as pontas.
 */
export function afinarRota(pontos: readonly Par[]): Par[] {
  const ficam = new Set([0, pontos.length - 1])
  const trechos: [de: number, ate: number][] = [[0, pontos.length - 1]]
  // Cada trecho que se parte acrescenta dois, que a volta ainda alcança.
  for (const [de, ate] of trechos) {
    let meio = 0
    let desvio = DESVIO_DO_TRACADO_M
    for (let i = de + 1; i < ate; i++) {
      const [lat, lng] = pontos[i]!
      const dele = distanciaDaRota({ lat, lng }, [pontos[de]!, pontos[ate]!])!
      if (dele > desvio) [meio, desvio] = [i, dele]
    }
    if (!meio) continue
    ficam.add(meio)
    trechos.push([de, meio], [meio, ate])
  }
  return pontos.flatMap(([lat, lng], i) =>
    ficam.has(i) ? [[Math.round(lat * 1e5) / 1e5, Math.round(lng * 1e5) / 1e5]] : [],
  )
}
