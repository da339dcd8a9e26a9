/*
 * Converts a receipt read from a spreadsheet into the same payment document the rest of the
 * payroll uses, marked as imported. Amounts are copied as they were read, with nothing
 * recalculated. Blank personal fields become null, the CPF is masked on the way, and the chosen
 * import type decides which extra block, 13th salary or vacation, goes along.
 */
import { diasEntre, somarDias } from '@/data/calendario/dias'
import { normalizarTexto } from '@/data/texto/basico'
import { type DocumentoDePagamento, type EmpresaDoContracheque, mascararCpf } from '../documento'
import { DE_DECIMO } from './sugerirTipo'
import { type ReciboImportado, TIPOS_DE_IMPORTACAO, type TipoDaImportacao } from './tipos'

/** A referência da linha que paga o 13º: "10", "10,00" ou "10/12". */
function avosDoRecibo({ verbas }: ReciboImportado): { avos?: number } {
  // Only earning lines count, so a deducted advance of the 13th is skipped. A reference such as
  // "8,33" doesn't match, turns into NaN and fails both range tests, leaving the search to go on
  // to the next line.
  const avos = verbas
    .filter(({ descricao, provento }) => provento && DE_DECIMO.test(normalizarTexto(descricao)))
    .map(({ referencia }) => Number(/^(\d{1,2})(?:[.,]0+)?\s*(?:\/\s*12|avos|$)/.exec(referencia ?? '')?.[1]))
    .find(numero => numero >= 1 && numero <= 12)
  return avos ? { avos } : {}
}

function extrasDoRecibo(recibo: ReciboImportado, tipo: TipoDaImportacao): DocumentoDePagamento['extras'] {
  const { feriasInicio: gozoInicio, feriasFim: gozoFim } = recibo
  if (tipo.startsWith('decimo')) return { decimo: { ...avosDoRecibo(recibo), primeiraParcela: null } }
  if (tipo !== 'ferias' || !gozoInicio) return null
  // An empty end date sorts before any day, so this covers a missing end as well as a reversed
  // period.
  if (gozoFim < gozoInicio) return { ferias: { gozoInicio } }
  // Both ends count as vacation: 2026-10-05 to 2026-10-14 differ by 9, which gives 10 days and a
  // return on the 15th.
  return { ferias: { gozoInicio, gozoFim, retorno: somarDias(gozoFim, 1), dias: diasEntre(gozoInicio, gozoFim)! + 1 } }
}

export function contrachequeDoRecibo(
  recibo: ReciboImportado,
  tipoDaImportacao: TipoDaImportacao,
  empresa: EmpresaDoContracheque,
): DocumentoDePagamento {
  const { tipo, titulo } = TIPOS_DE_IMPORTACAO[tipoDaImportacao]
  const { competencia, verbas, totalProventos, totalDescontos, liquido } = recibo
  const { salarioBase, baseInss, baseFgts, fgtsMes, baseIrrf, dependentesIrrf } = recibo
  const forma = /esp[ée]cie|dinheiro/i.test(recibo.formaPg) ? 'especie' : 'deposito'
  return {
    tipo,
    titulo,
    competencia,
    empresa,
    verbas,
    totalProventos,
    totalDescontos,
    liquido,
    origem: 'importado',
    pessoa: {
      nome: recibo.nome || 'Colaborador',
      matricula: recibo.matricula || null,
      cargo: recibo.funcao || null,
      cbo: recibo.cbo || null,
      admissao: recibo.admissao || null,
      cpf: mascararCpf(recibo.cpf),
      departamento: recibo.departamento || null,
      banco: recibo.banco || null,
    },
    bases: { salarioBase, baseInss, baseFgts, fgtsMes, baseIrrf, dependentesIrrf },
    mensagens: [...recibo.mensagens],
    pagamento: recibo.pagamento ? { data: recibo.pagamento, forma } : null,
    extras: extrasDoRecibo(recibo, tipoDaImportacao),
  }
}
