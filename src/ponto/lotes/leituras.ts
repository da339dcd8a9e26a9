/*
 * Fetches the month closings for a period in one go and returns a lookup that answers, without
 * reading again, whether a person's month is closed.
 */
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes, Periodo } from '@/data/calendario/dias'
import { fechamentosVivos } from '@/escalas/mesFechado/confirmarSeMesFechado'
import { estaFechadaEm, textoDaConferenciaQueFalhou } from '@/escalas/mesFechado/mesFechado'
import { competenciasDoPeriodo } from '../folhaManual/periodo'

export async function lerFolhasFechadas({ de, ate }: Periodo, pessoas: readonly Funcionario[]) {
  const meses = competenciasDoPeriodo(de, ate)
  // The company is resolved per month, since it can differ between months; the Set drops repeats.
  const empresaIds = [...new Set(meses.flatMap(mes => pessoas.map(pessoa => empresaNoMes(pessoa, mes))))]
  const vivos = await fechamentosVivos(meses, empresaIds).catch(erro => {
    throw new Error(textoDaConferenciaQueFalhou(erro))
  })
  return (competencia: Mes, pessoa: FichaComEmpresas): boolean =>
    estaFechadaEm(vivos, competencia, empresaNoMes(pessoa, competencia))
}
