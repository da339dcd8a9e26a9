/*
 * Counts what still ties a company to the organisation's billing: contracts running today under
 * that company, and invoices with status Emitida that empresaDaFatura assigns to it, using the
 * contracts by id.
 */
import type { ContinuamNaEmpresa } from '@/cadastro/servidor/oQueContinua'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { empresaDaFatura } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { contratoNoMes } from '../contratos/contratoNoMes'
import { acabaAntes, type EncerramentoDeContrato, vigoraNoMes } from '../contratos/contratoSituacao'
import type { Contrato, Fatura } from '../tipos'

export const continuam: ContinuamNaEmpresa = async ({ ator, banco }, empresaId) => {
  const raiz = `orgs/${ator.orgId}`
  const [contratos, encerramentos, emitidas] = await Promise.all([
    banco.buscar<Contrato>(`${raiz}/contratos`),
    banco.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`),
    banco.buscar<Fatura>(`${raiz}/faturas`, { filtros: [['status', '==', 'Emitida']] }),
  ])
  // The month is the first seven characters of the day, so 2025-03-14 gives 2025-03. Contracts are
  // matched by the company they have in that month, and one in force this month still drops out if
  // acabaAntes finds it ended before today.
  const [dia, mes] = [hoje(), hoje().slice(0, 7)]
  const fimDe = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  const porId = mapaPorId(contratos)
  return {
    contratos: contratos.filter(
      contrato =>
        contratoNoMes(contrato, mes).empresaId === empresaId &&
        vigoraNoMes(contrato, mes) &&
        !acabaAntes(contrato, fimDe.get(contrato.id) ?? [], dia),
    ).length,
    faturas: emitidas.filter(fatura => empresaDaFatura(fatura, porId) === empresaId).length,
  }
}
