import { faturaCancelada } from '@/data/empresa/faturas'
import type { Fatura } from '../tipos'
import { normalizarCompetencia } from './leitura'

/** A última fatura do mês do contrato que alguém cancelou; a excluída foi um engano, e não deixa nada. */
export const canceladaDoMes = (
  faturas: readonly Fatura[],
  contratoId: string,
  competencia: string,
): Fatura | undefined =>
  faturas
    .filter(uma => uma.contratoId === contratoId && normalizarCompetencia(uma.competencia) === competencia)
    .filter(uma => faturaCancelada(uma) && !uma.exclusao && !uma.adicional)
    .sort((a, b) => (a.canceladaEm ?? '').localeCompare(b.canceladaEm ?? ''))
    .at(-1)

/** O que se digitou para aquele mês vale para a fatura que sai no lugar da cancelada. O valor, não: pode ter sido ele o engano. */
export const digitadoParaOMes = (cancelada: Fatura | undefined): Pick<Fatura, 'deducoesInss' | 'postoId'> => ({
  ...(cancelada?.deducoesInss && { deducoesInss: cancelada.deducoesInss }),
  ...(cancelada?.postoId && { postoId: cancelada.postoId }),
})
