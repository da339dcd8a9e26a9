/*
 * Rebuilds the payslips of a closed month from the lines kept in its payroll closings. The lines
 * are first narrowed to those that count, then each becomes a document that is checked, and the
 * results are indexed by person and company before being sorted by name. Someone reopened alone
 * gets no payslip but is reported by name, and a closing reopened as a whole is reported as it
 * came.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { pagamentoNoContracheque, partesDaLinha } from '../fechamento/partesDoPagamento'
import { type FolhaFechada, type LinhaDaFolhaFechada, pessoaReabertaNaFolha, soDizOQueSePagou } from '../folhaFechada'
import type { ItemDaCentral } from './central/itemDaCentral'
import { leitorDosCodigos } from './codigosDasVerbas'
import { conferirContracheque } from './conferirContracheque'
import { contrachequeDoMes, empresaDoContracheque } from './contrachequeDoMes'

interface LinhaPaga {
  fechamento: FolhaFechada
  linha: LinhaDaFolhaFechada
}

/** As linhas que valem no mês. Quem está no fechamento de uma empresa não conta de novo no de todas. */
function linhasPagas(fechamentos: readonly FolhaFechada[], competencia: Mes): LinhaPaga[] {
  const todas = fechamentos
    .filter(fechamento => fechamento.competencia === competencia && !fechamento.reabertaEm)
    .flatMap(fechamento => (fechamento.linhas ?? []).map(linha => ({ fechamento, linha })))
    .filter(({ linha }) => linha.funcionarioId && linha.r && !soDizOQueSePagou(linha))
  // Closings with an empresaId take precedence. If a person has a line in company X's closing and
  // another in one without empresaId, only X's line stays; lines in the closings of two companies
  // both stay.
  const porEmpresa = todas.filter(({ fechamento }) => fechamento.empresaId)
  const jaPagos = new Set(porEmpresa.map(({ linha }) => linha.funcionarioId))
  return [...porEmpresa, ...todas.filter(({ linha }) => !jaPagos.has(linha.funcionarioId))]
}

interface MesFechado {
  fechamentos: readonly FolhaFechada[]
  competencia: Mes
  fichas: readonly Funcionario[]
  empresas: readonly Empresa[]
  rubricas: readonly RubricaDaEmpresa[]
}

/** Os contracheques de um mês fechado: refeitos sempre das linhas pagas, com os códigos do dia do fechamento. */
export function contrachequesCongelados({ fechamentos, competencia, fichas, empresas, rubricas }: MesFechado) {
  const fichaPorId = mapaPorId(fichas.map(ficha => noContratoDoMes(ficha, competencia)))
  const empresaPorId = mapaPorId(empresas)
  const empresaDe = leitorDaEmpresa(empresas)
  const codigosDe = leitorDosCodigos(rubricas, competencia)
  // People reopened alone are still in this list, since their names are returned at the end. For
  // the same reason, their line in a company's closing goes on holding back one from a closing
  // without empresaId.
  const pagas = linhasPagas(fechamentos, competencia)
  // O que se está a corrigir não se publica nem se imprime como pago.
  const foiReaberta = ({ fechamento, linha }: LinhaPaga) => pessoaReabertaNaFolha(fechamento, linha.funcionarioId)

  function congelar({ fechamento, linha }: LinhaPaga): ItemDaCentral {
    const { funcionarioId, postoId, postoNome, postos, r } = linha
    // Null when the person is not among fichas. The payslip is still made, with the name kept in
    // the line, and itensAPublicar relies on this null to drop it.
    const ficha = fichaPorId.get(funcionarioId) ?? null
    const empresaId = fechamento.empresaId || empresaDe(ficha ?? {})
    const documento = contrachequeDoMes({
      r,
      competencia,
      posto: postoNome,
      ficha: { ...ficha, nome: ficha?.nome || linha.funcionarioNome || 'Colaborador' },
      empresa: empresaDoContracheque(empresaPorId.get(empresaId)),
      ...pagamentoNoContracheque(partesDaLinha(r, fechamento)),
      codigos: codigosDe(empresaId, fechamento.fechadaEm),
    })
    // A document that doesn't tally is not dropped here: it leaves with naoFecha and its reasons,
    // and the caller decides.
    const { fecha, motivos } = conferirContracheque(documento)
    return {
      funcionarioId,
      ficha,
      empresaId,
      postoId,
      postoNome,
      ...(postos && { postosDoMes: postos.map(doMes => doMes.postoId) }),
      fechamentoId: fechamento.id,
      chave: `${funcionarioId}|${empresaId}`,
      contracheque: { ...documento, origem: 'congelado' },
      naoFecha: !fecha,
      motivosNaoFecha: motivos,
    }
  }

  // The key joins person and company, so someone paid by two companies keeps two payslips. With
  // two lines under one key, the later one in pagas wins.
  const porChave = new Map(
    pagas
      .filter(paga => !foiReaberta(paga))
      .map(congelar)
      .map(item => [item.chave, item]),
  )
  return {
    itens: [...porChave.values()].sort((a, b) => compararTexto(a.contracheque.pessoa.nome, b.contracheque.pessoa.nome)),
    reabertos: fechamentos.filter(fechamento => fechamento.competencia === competencia && fechamento.reabertaEm),
    /** Os nomes de quem foi reaberto sozinho. */
    pessoasReabertas: pagas.filter(foiReaberta).map(({ linha }) => linha.funcionarioNome),
  }
}
