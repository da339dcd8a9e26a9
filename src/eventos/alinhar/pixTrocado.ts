import type { Prestador } from '@/cadastro/prestador'
import { agoraEmMs } from '@/data/calendario/fuso'

export const DIAS_DO_AVISO_DE_PIX = 15
const DIA_MS = 86_400_000

function foiHaPouco(em: string | undefined, agora: number): boolean {
  const passou = agora - Date.parse(em ?? '')
  return passou >= 0 && passou < DIAS_DO_AVISO_DE_PIX * DIA_MS
}

/** Uma chave trocada pelo link há pouco pode não ser da pessoa: antes de pagar, pergunta-se. */
export const pixTrocadoHaPouco = (
  prestador: Pick<Prestador, 'pixAlteradoPeloLink'> | null | undefined,
  agora = agoraEmMs(),
): boolean => foiHaPouco(prestador?.pixAlteradoPeloLink?.em, agora)

/** Quem a trocou pode ter atendido a um pedido que não era da pessoa. */
export const pixTrocadoNaFichaHaPouco = (
  prestador: Pick<Prestador, 'pixTrocadoNaFicha'> | null | undefined,
  agora = agoraEmMs(),
): boolean => foiHaPouco(prestador?.pixTrocadoNaFicha?.em, agora)

/** As trocas de há pouco, cada uma com o seu id: se a chave muda outra vez, confere-se de novo. */
export const trocasPorConferir = (prestador: Prestador | null | undefined, agora = agoraEmMs()): string[] =>
  [prestador?.pixAlteradoPeloLink, prestador?.pixTrocadoNaFicha].flatMap(troca =>
    foiHaPouco(troca?.em, agora) ? `${prestador!.id} ${troca!.em}` : [],
  )
