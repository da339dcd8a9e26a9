import { distanciaEmMetros, type Posicao, type PosicaoDoAparelho } from '@/data/mapa/posicao'
import type { ProvaDeLugar } from './tipos'

const FOLGA_DO_GPS_M = 30
/** Quem está na beirada da cerca não entra e sai a cada leitura. */
const FOLGA_DA_SAIDA_M = 50

type Cerca = Posicao & { raioM: number }

export const dentroDaCerca = (cerca: Cerca, posicao: PosicaoDoAparelho): boolean =>
  distanciaEmMetros(cerca, posicao) <= cerca.raioM + Math.min(posicao.precisaoM, FOLGA_DO_GPS_M)

/** Nem com o erro do GPS a favor a pessoa ainda estaria lá. */
export const saiuDaCerca = (cerca: Cerca, posicao: PosicaoDoAparelho): boolean =>
  distanciaEmMetros(cerca, posicao) - posicao.precisaoM > cerca.raioM + FOLGA_DA_SAIDA_M

export const provaDeLugar = (lugar: Posicao, posicao: PosicaoDoAparelho): ProvaDeLugar => ({
  distM: Math.round(distanciaEmMetros(lugar, posicao)),
  precisaoM: Math.round(posicao.precisaoM),
})
