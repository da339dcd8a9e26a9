import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { chaveDoDia } from '../agenda/celulas'
import { zeradosDoPosto } from '../jornada/escalaZerada'
import type { Lotacao, MovimentoDoPosto } from '../tipos'

export interface ForaHoje {
  lotacao: Lotacao
  motivo: string
  /** O último dia fora; nulo sem previsão de volta. */
  ate: Dia | null
}

/** `ausencias` é o que `rotulosDeAusencia` devolve. Uma ausência emendada noutra conta como uma só. */
export function foraHoje(
  postoId: string,
  lotacoes: readonly Lotacao[],
  ausencias: ReadonlyMap<string, string>,
  hoje: Dia,
): ForaHoje[] {
  const zerados = new Map(zeradosDoPosto(lotacoes, postoId, hoje).map(({ funcionarioId, ate }) => [funcionarioId, ate]))
  return lotacoes.flatMap(lotacao => {
    const zeradoAte = zerados.get(lotacao.funcionarioId)
    if (zeradoAte !== undefined) return { lotacao, motivo: 'Escala zerada', ate: zeradoAte || null }
    const noDia = (dia: Dia) => ausencias.get(chaveDoDia(lotacao.funcionarioId, dia))
    const motivo = noDia(hoje)
    if (!motivo) return []
    let ate = hoje
    while (noDia(somarDias(ate, 1))) ate = somarDias(ate, 1)
    return { lotacao, motivo, ate }
  })
}

export function textoDaVolta(ate: Dia | null, hoje: Dia): string {
  if (!ate) return 'sem previsão de volta'
  return diasEntre(hoje, ate) ? `fora até ${diaEMes(ate)}` : 'último dia — volta amanhã'
}

/** Vazio quando não há o que dizer. O motivo de um afastamento não é da conta de quem lê o livro. */
export function autoriaDoMovimento({ tipo, porNome, motivo, desfazer, loteEscalaId }: MovimentoDoPosto): string {
  const porQue = tipo !== 'afastamento' && motivo && `motivo: ${motivo}`
  if (!porNome && !porQue) return ''
  const quem = [desfazer && 'desfeito', porNome && `por ${porNome}`].filter(Boolean).join(' ')
  return [quem, loteEscalaId && 'alteração em lote', porQue].filter(Boolean).join(' · ')
}
