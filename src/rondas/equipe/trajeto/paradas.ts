import { paraMs } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { distanciaEmMetros, type LeituraDePosicao, minutosEntre, type Posicao } from '@/data/mapa/posicao'
import type { LeituraDoRastro, ParadaDoRastro } from '@/data/mapa/rastro'

const AREA_M = 250
const INTERVALO_MIN = 15
const MESMO_LOCAL_M = 45

export const leituraValida = <L extends LeituraDePosicao>(leitura: L): leitura is L & LeituraDoRastro =>
  Number.isFinite(leitura.lat) &&
  Number.isFinite(leitura.lng) &&
  typeof leitura.em === 'string' &&
  paraMs(leitura.em) !== null

/** As paradas seguidas de uma área só: quem faz a ronda do quarteirão não parou dez vezes. */
export interface ParadaDaArea extends Posicao {
  deISO: string
  ateISO: string
  minutosNaArea: number
  minutosParado: number
  paradas: number
  maiorDeslocamentoM: number
}

/** Recebe as paradas na ordem do tempo. */
export function juntarParadasDaArea(
  paradas: readonly ParadaDoRastro[],
  { areaM = AREA_M, intervaloMin = INTERVALO_MIN } = {},
): ParadaDaArea[] {
  const areas: ParadaDaArea[] = []
  for (const { lat, lng, deISO, ateISO, minutos } of paradas) {
    const area = areas.at(-1)
    const distancia = area ? distanciaEmMetros(area, { lat, lng }) : 0
    const pausaMin = area ? (paraMs(deISO)! - paraMs(area.ateISO)!) / 60_000 : 0
    if (area && distancia <= areaM && pausaMin <= intervaloMin) {
      area.ateISO = ateISO
      area.minutosNaArea = minutosEntre(area.deISO, ateISO)
      area.minutosParado += minutos
      area.paradas++
      area.maiorDeslocamentoM = Math.max(area.maiorDeslocamentoM, Math.round(distancia))
    } else
      areas.push({
        lat,
        lng,
        deISO,
        ateISO,
        paradas: 1,
        maiorDeslocamentoM: 0,
        minutosNaArea: minutos,
        minutosParado: minutos,
      })
  }
  return areas
}

export interface GrupoDeParadas extends Posicao {
  /** O lugar de cada uma na lista, a partir de 1. */
  numeros: number[]
  rotulo: string
  minutos: number
  visitas: number
}

/** "1·4+2": as duas primeiras e quantas mais. */
function rotuloDosNumeros(numeros: readonly number[]): string {
  const outros = numeros.length - 2
  return `${numeros.slice(0, 2).join('·')}${outros > 0 ? `+${outros}` : ''}`
}

/** As voltas ao mesmo lugar num marcador só. */
export function agruparParadasProximas(
  paradas: readonly (Posicao & { minutos: number })[],
  raio = MESMO_LOCAL_M,
): GrupoDeParadas[] {
  const grupos: { numero: number; parada: Posicao & { minutos: number } }[][] = []
  paradas.forEach((parada, i) => {
    const perto = grupos.find(grupo => grupo.some(outra => distanciaEmMetros(outra.parada, parada) <= raio))
    const membro = { numero: i + 1, parada }
    if (perto) perto.push(membro)
    else grupos.push([membro])
  })
  return grupos.map(grupo => {
    const numeros = grupo.map(({ numero }) => numero)
    return {
      lat: somaDe(grupo, ({ parada }) => parada.lat) / grupo.length,
      lng: somaDe(grupo, ({ parada }) => parada.lng) / grupo.length,
      numeros,
      rotulo: rotuloDosNumeros(numeros),
      minutos: somaDe(grupo, ({ parada }) => parada.minutos),
      visitas: grupo.length,
    }
  })
}

export interface GrupoComPontas extends GrupoDeParadas {
  inicio: boolean
  fim: boolean
}

/** Quem parou logo ao começar, ou ao acabar, tem o "A" ou o "B" no marcador da parada, e não por baixo dele. */
export function marcarInicioEFim(
  grupos: readonly GrupoDeParadas[],
  inicio: Posicao,
  fim: Posicao,
  raio = MESMO_LOCAL_M,
): GrupoComPontas[] {
  const maisPerto = (ponta: Posicao) =>
    grupos
      .map(grupo => ({ grupo, distancia: distanciaEmMetros(grupo, ponta) }))
      .filter(({ distancia }) => distancia <= raio)
      .toSorted((a, b) => a.distancia - b.distancia)[0]?.grupo
  const doInicio = maisPerto(inicio)
  const doFim = maisPerto(fim)
  return grupos.map(grupo => {
    const pontas = { inicio: grupo === doInicio, fim: grupo === doFim }
    const rotulo = [pontas.inicio && 'A', grupo.rotulo, pontas.fim && 'B'].filter(Boolean).join('·')
    return { ...grupo, ...pontas, rotulo }
  })
}

/** As áreas por onde passou mais de uma vez, num marcador só; os minutos são os que esteve parado. */
export const lugaresDasParadas = (paradas: readonly ParadaDaArea[]): GrupoDeParadas[] =>
  agruparParadasProximas(paradas.map(({ lat, lng, minutosParado }) => ({ lat, lng, minutos: minutosParado })))
