import { ERRO_NA_BEIRADA_M, julgarLugar, TOLERANCIAS } from '@/data/mapa/lugar'
import { distanciaEmMetros, type Posicao, type PosicaoDoAparelho } from '@/data/mapa/posicao'
import type { ProvaDeLugar } from './tipos'

type Cerca = Posicao & { raioM: number }

const CONFIRMA_A_SAIDA_DEPOIS_DE_MS = 15_000

/** Desde quando, por id do lugar, só leituras imprecisas dizem que a pessoa saiu de lá. */
export type SaidasPorConfirmar = Map<string, number>

export const naCerca = (cerca: Cerca, posicao: Posicao & { precisaoM?: number }) =>
  julgarLugar(cerca, posicao, TOLERANCIAS.visita)

export const dentroDaCerca = (cerca: Cerca, posicao: PosicaoDoAparelho): boolean =>
  naCerca(cerca, posicao).onde === 'aqui'

const soPorAlto = ({ precisaoM }: PosicaoDoAparelho): boolean => precisaoM > ERRO_NA_BEIRADA_M

/** Quem já lá chegou continua o que faz: dentro de um prédio, o telefone passa minutos só com uma antena. */
export function podeContinuar(cerca: Cerca, posicao: PosicaoDoAparelho): boolean {
  const { onde } = naCerca(cerca, posicao)
  return onde === 'aqui' || (onde === 'duvida' && soPorAlto(posicao))
}

/** Uma leitura boa prova a saída; a imprecisa, só com outra que daí a pouco diga o mesmo. Muda `porConfirmar`. */
export function saiuDaCerca(
  porConfirmar: SaidasPorConfirmar,
  { id, cerca, posicao, agora }: { id: string; cerca: Cerca; posicao: PosicaoDoAparelho; agora: number },
): boolean {
  if (naCerca(cerca, posicao).onde !== 'longe') {
    porConfirmar.delete(id)
    return false
  }
  if (!soPorAlto(posicao)) return true
  const desde = porConfirmar.get(id) ?? agora
  porConfirmar.set(id, desde)
  return agora - desde >= CONFIRMA_A_SAIDA_DEPOIS_DE_MS
}

export const provaDeLugar = (lugar: Posicao, posicao: PosicaoDoAparelho): ProvaDeLugar => ({
  distM: Math.round(distanciaEmMetros(lugar, posicao)),
  precisaoM: Math.round(posicao.precisaoM),
})
