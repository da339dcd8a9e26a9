import type { Filtro } from '@nuvem/comum/consulta'
import { type Mes, mesAnterior, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { Extra } from '@/escalas/tipos'

/** A diária de um posto que alguém mandou pagar. Não tem conta: quem a lança, põe-na na categoria dos salários. */
export type DiariaEnviada = Pick<Extra, 'data' | 'valorCentavos' | 'empresaDaPessoa'>

/** As que podem estar entre as contas de um período de meses. */
export const buscaDasDiarias = ({ de, ate }: Periodo): Filtro[] => [
  ['status', '==', 'enviado'],
  ['data', '>=', `${mesAnterior(de)}-01`],
  ['data', '<=', ultimoDiaDoMes(ate)],
]

/**
 * Se o que se lançou à mão num mês, nas categorias da folha, não passa das diárias dele e do anterior: a folha continua por lançar.
 */
export function saoSoDiarias(centavos: number, mes: Mes, diarias: readonly DiariaEnviada[]): boolean {
  const desde = mesAnterior(mes)
  const enviadas = diarias.filter(({ data }) => data >= desde && data.slice(0, 7) <= mes)
  return centavos > 0 && centavos <= somaDe(enviadas, ({ valorCentavos }) => valorCentavos ?? 0)
}
