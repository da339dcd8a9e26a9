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

const DIGITADOS = ['deducoesInss', 'postoId', 'categoriaId', 'centroCustoId'] as const
type Digitado = Pick<Fatura, (typeof DIGITADOS)[number]>

/** O que se digitou para aquele mês vale para a fatura que sai no lugar da cancelada. O valor, não: pode ter sido ele o engano. */
export const digitadoParaOMes = (cancelada: Fatura | undefined): Digitado =>
  Object.fromEntries(DIGITADOS.flatMap(campo => (cancelada?.[campo] ? [[campo, cancelada[campo]]] : [])))

/** A da medição sai no lugar da prevista do mês ou, sem ela, da que se cancelou. Os postos são os que se mediram. */
export function digitadoParaAMedicao(
  prevista: Fatura | undefined,
  cancelada: Fatura | undefined,
): Omit<Digitado, 'postoId'> {
  const { postoId: _, ...digitado } = digitadoParaOMes(prevista ?? cancelada)
  return digitado
}
