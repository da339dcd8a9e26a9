import type { Prestador } from '@/eventos/tipos'

export const DIAS_DO_AVISO_DE_PIX = 15
const DIA_MS = 86_400_000
const NOMES_A_VISTA = 6

/** Uma chave trocada pelo link há pouco pode não ser da pessoa: antes de pagar, pergunta-se. */
export function pixTrocadoHaPouco(
  prestador: Pick<Prestador, 'pixAlteradoPeloLink'> | null | undefined,
  agora = Date.now(),
) {
  const passou = agora - Date.parse(prestador?.pixAlteradoPeloLink?.em ?? '')
  return passou >= 0 && passou < DIAS_DO_AVISO_DE_PIX * DIA_MS
}

export function avisoDePixTrocado(nomes: readonly string[]): string | null {
  const distintos = [...new Set(nomes.filter(Boolean))]
  if (!distintos.length) return null
  const resto = distintos.length - NOMES_A_VISTA
  const lista = distintos.slice(0, NOMES_A_VISTA).join(', ') + (resto > 0 ? ` e mais ${resto}` : '')
  return `${distintos.length} pessoa(s) deste pagamento trocaram a chave PIX pelo link nos últimos ${DIAS_DO_AVISO_DE_PIX} dias: ${lista}.\n\nSe tiver qualquer dúvida sobre a troca, ligue para o telefone ANTIGO antes. Gerar o arquivo mesmo assim?`
}
