import { julgarLugar, TOLERANCIAS } from '@/data/mapa/lugar'
import { distanciaEmMetros, type Posicao, type PosicaoDoAparelho } from '@/data/mapa/posicao'
import type { ProvaDeLugar } from './tipos'

type Cerca = Posicao & { raioM: number }

export const naCerca = (cerca: Cerca, posicao: Posicao & { precisaoM?: number }) =>
  julgarLugar(cerca, posicao, TOLERANCIAS.visita)

export const dentroDaCerca = (cerca: Cerca, posicao: PosicaoDoAparelho): boolean =>
  naCerca(cerca, posicao).onde === 'aqui'

export const saiuDaCerca = (cerca: Cerca, posicao: PosicaoDoAparelho): boolean =>
  naCerca(cerca, posicao).onde === 'longe'

export const provaDeLugar = (lugar: Posicao, posicao: PosicaoDoAparelho): ProvaDeLugar => ({
  distM: Math.round(distanciaEmMetros(lugar, posicao)),
  precisaoM: Math.round(posicao.precisaoM),
})
