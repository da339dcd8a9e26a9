/*
 * Runs holiday pay from stored leave records to the final average of variable pay. An employee and
 * three stretches of unpaid leave are written to a test house, and a server function then answers
 * which months had no work at all. That answer goes, with one overtime entry, into the holiday
 * calculation, so both halves are tested together.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import type { Ferias } from '@/afastamentos/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { abrirCasa } from './paraTestes'

const { gravar } = await abrirCasa('2026-11-02', 'RH')
const oQueConta =
  noServidor<typeof import('@/afastamentos/ferias/servidor/oQueContaNasFerias.funcao')>('oQueContaNasFerias')

test('os meses que a licença-maternidade, o INSS ou outros dias sem salário levaram inteiros não baixam a média das férias', async () => {
  const ficha = { nome: 'Ana', status: 'Ativo', empresaId: 'e1', admissao: '2025-09-01', salarioCentavos: 2200_00 }
  await gravar('funcionarios/ana', ficha)
  const zeradas = [
    { motivo: 'maternidade', inicio: '2025-12-10', fim: '2026-04-08' },
    { motivo: 'outro', salario: 'nao-pago', inicio: '2026-05-01', fim: '2026-05-31' },
    { motivo: 'inss-doenca', inicio: '2026-06-01', fim: '2026-08-31' },
  ]
  // The document id is the motive, so each entry in the list needs its own motive or two would
  // share one document.
  for (const zerada of zeradas) await gravar(`escalas_zeradas/${zerada.motivo}`, { funcionarioId: 'ana', ...zerada })
  // Only months covered from first to last day count: December 2025 starts on the 10th and April
  // ends on the 8th, so both stay in the average.
  const { mesesSemTrabalho: semTrabalho } = (await oQueConta({ pessoas: ['ana'] })).ana!
  // Em junho, a empresa pagou os primeiros quinze dias.
  expect(semTrabalho).toEqual(['2026-01', '2026-02', '2026-03', '2026-05', '2026-07', '2026-08'])

  // Doze horas a R$ 15,00, em seis meses de trabalho.
  const horas = { natureza: 'horaExtraMes', competencia: '2025-10', situacao: 'ativo', quantidadeMinutos: 720 }
  const lancamentos = [horas as LancamentoDaPrevia]
  const aquisitivo = { aquisitivoDe: '2025-09-01', aquisitivoAte: '2026-08-31' }
  const conta = calcularPeriodoDeFerias(
    {
      ferias: { inicio: '2026-11-09', diasGozados: 30, diasAbono: 0, ...aquisitivo } as Ferias,
      ficha: { id: 'ana', ...ficha } as Funcionario,
      parametros: PARAMETROS_DO_DP_PADRAO,
      trabalho: { batidas: [], lotacoes: [], postos: [], contratos: [], diarias: [], lancamentos, semTrabalho },
    },
    fonteDaBase(),
  )
  // 12 h × 15,00 = 180,00, divided by 12 − 6 = 6 months gives 30,00; dividing by all twelve would
  // give 15,00.
  expect(conta.mediaVariaveisCentavos).toBe(30_00)
})
