/*
 * Collects a company's closed payrolls from a given month on, together with one person's payroll
 * lines, and hands both to comAsLinhasLidas to be joined. Transferring and undoing both use it to
 * look for months already closed.
 */
import type { Mes } from '@/data/calendario/dias'
import { comAsLinhasLidas, type RegistroDe } from '@/folha/calculo/registrosDaFolha'
import type { MesaDoEsocial } from '../../../eventos/servidor/mesa'

/** As folhas da empresa, desde o mês, com as linhas só desta pessoa. */
export async function folhasFechadasDesde(mesa: MesaDoEsocial, empresaId: string, funcionarioId: string, mes: Mes) {
  // Months compare correctly as year-first text: '2024-10' comes after '2024-09'.
  const desdeOMes = <T>(colecao: string, campo: string, valor: string) =>
    mesa.buscar<T>(colecao, [campo, '==', valor], ['competencia', '>=', mes])
  return comAsLinhasLidas(
    await desdeOMes<RegistroDe['fechadas']>('folhas_fechadas', 'empresaId', empresaId),
    await desdeOMes<RegistroDe['linhasDoMes']>('folhas_fechadas_linhas', 'funcionarioId', funcionarioId),
  )
}
