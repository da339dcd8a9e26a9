import { julgarLugar, soPorAlto, TOLERANCIAS } from '@/data/mapa/lugar'
import { distanciaEmMetros, type Posicao, type PosicaoDoAparelho } from '@/data/mapa/posicao'
import type { ProvaDeLugar } from './tipos'

type Cerca = Posicao & { raioM: number }

const CONFIRMA_A_SAIDA_DEPOIS_DE_MS = 15_000
/** Calado o GPS, o aparelho repete por um minuto a última posição que leu: só depois disso a mesma é outra leitura. */
const REPETE_A_LEITURA_MS = 75_000

/** Por id do lugar, a primeira das leituras imprecisas que dizem que a pessoa saiu de lá. */
export type SaidasPorConfirmar = Map<string, { posicao: PosicaoDoAparelho; em: number }>

export const naCerca = (cerca: Cerca, posicao: Posicao & { precisaoM?: number }) =>
  julgarLugar(cerca, posicao, TOLERANCIAS.visita)

export const dentroDaCerca = (cerca: Cerca, posicao: PosicaoDoAparelho): boolean =>
  naCerca(cerca, posicao).onde === 'aqui'

/** Quem já lá chegou continua o que faz: dentro de um prédio, o telefone passa minutos só com uma antena. */
export function podeContinuar(cerca: Cerca, posicao: PosicaoDoAparelho): boolean {
  const { onde } = naCerca(cerca, posicao)
  return onde === 'aqui' || (onde === 'duvida' && soPorAlto(posicao.precisaoM))
}

const ehAMesma = (a: PosicaoDoAparelho, b: PosicaoDoAparelho): boolean =>
  a.lat === b.lat && a.lng === b.lng && a.precisaoM === b.precisaoM

/** Uma leitura boa prova a saída; a imprecisa, só com outra que daí a pouco diga o mesmo. Muda `porConfirmar`. */
export function saiuDaCerca(
  porConfirmar: SaidasPorConfirmar,
  { id, cerca, posicao, agora }: { id: string; cerca: Cerca; posicao: PosicaoDoAparelho; agora: number },
): boolean {
  if (naCerca(cerca, posicao).onde !== 'longe') {
    porConfirmar.delete(id)
    return false
  }
  if (!soPorAlto(posicao.precisaoM)) return true
  const primeira = porConfirmar.get(id) ?? { posicao, em: agora }
  porConfirmar.set(id, primeira)
  const espera = ehAMesma(primeira.posicao, posicao) ? REPETE_A_LEITURA_MS : CONFIRMA_A_SAIDA_DEPOIS_DE_MS
  return agora - primeira.em >= espera
}

export const provaDeLugar = (lugar: Posicao, posicao: PosicaoDoAparelho): ProvaDeLugar => ({
  distM: Math.round(distanciaEmMetros(lugar, posicao)),
  precisaoM: Math.round(posicao.precisaoM),
})
