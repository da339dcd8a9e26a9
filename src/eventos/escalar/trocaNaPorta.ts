import type { TrocaNaPorta } from '@/noites/tipos'
import type { Escalado, Evento } from '../tipos'

const jaEntrou = (escalados: readonly Escalado[], { prestadorId, em }: TrocaNaPorta): boolean =>
  escalados.some(e => e.prestadorId === prestadorId && e.autorizacao?.em === em)

/**
 * A equipe depois de uma troca na porta; a mesma, se ela já está nela. O tablet também a usa: sem rede, o servidor ainda não
 * pôs a pessoa na equipe.
 */
export function comATroca(
  escalados: readonly Escalado[],
  troca: TrocaNaPorta,
  diariaCentavos?: number,
): readonly Escalado[] {
  if (jaEntrou(escalados, troca)) return escalados
  const { prestadorId, prestadorNome, funcao, substituidoId, substituidoNome, autorizacao, em } = troca
  const novo: Escalado = {
    prestadorId,
    nome: prestadorNome,
    funcao,
    ...(diariaCentavos !== undefined && { diariaCentavos }),
    confirmacao: 'confirmado',
    convidadoEm: em,
    respondidoEm: em,
    ...(substituidoId
      ? { substituiuPrestadorId: substituidoId, substituiuNome: substituidoNome ?? '' }
      : { entrouPorVagaAberta: true }),
    autorizacao: { ...autorizacao, em },
  }
  return [
    // Quem tinha recusado, ou sido trocado, e veio: fica um registro só, o de agora.
    ...escalados
      .filter(e => e.prestadorId !== prestadorId)
      .map(e => (e.prestadorId === substituidoId ? { ...e, substituidoPorNome: prestadorNome, autorizacao } : e)),
    novo,
  ]
}

/** A equipe com as trocas que o servidor ainda não pôs nela. A que ele já pôs, e a central desfez, não volta. */
export const comAsTrocasPorVir = (
  { escalados, campoHistorico }: Pick<Evento, 'escalados' | 'campoHistorico'>,
  trocas: readonly TrocaNaPorta[],
): readonly Escalado[] =>
  trocas
    .filter(troca => !campoHistorico?.some(h => h.em === troca.em && h.prestadorId === troca.prestadorId))
    .reduce<readonly Escalado[]>((equipe, troca) => comATroca(equipe, troca), escalados)
