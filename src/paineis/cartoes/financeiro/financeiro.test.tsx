/*
 * Checks the pure calculations behind the finance cards with small hand-made records and a fixed
 * day, without rendering anything. The builders fill in just the fields the calculations read and
 * cast the rest, so each test states only what matters to it. The cases sit on the borders: due
 * today, exactly on target, no revenue, an invalid day.
 */
import { expect, test } from 'vitest'
import type { Fatura } from '@/faturamento/tipos'
import type { MovimentoDeCaixa } from '@/financeiro/projecao/movimentos'
import { contratosParaAgir } from './CartaoContratosEReajuste'
import { recebidoNoMes } from './CartaoRecebidoNoMes'
import { fechamentoDiario, separarPorVencimento, vencidoDesde } from './lancamentos'
import { alertasDoContrato, saudeDosContratos } from './saudeDosContratos'
import { vencidoPorCliente } from './vencidoPorCliente'

const HOJE = '2026-03-10'

/**
 * The id joins day and value, so two movements with the same pair would share it.
 */
const movimento = (data: string, valorCentavos: number, situacao: MovimentoDeCaixa['situacao'] = 'previsto') =>
  ({ id: `${data}/${valorCentavos}`, data, valorCentavos, situacao }) as MovimentoDeCaixa

test('cada lançamento entra num lugar só, e o que já venceu não volta por estar programado', () => {
  const lidos = separarPorVencimento(
    [
      movimento('2026-03-11', 500, 'atrasado'),
      movimento('2026-03-09', 100),
      movimento('2026-03-10', 200),
      movimento('2026-03-10', 900, 'realizado'),
      movimento('2026-03-17', 300),
      movimento('2026-03-18', 7_000),
      movimento('', 10),
      movimento('2026-03-12', 0),
    ],
    HOJE,
  )
  // The 500 is dated tomorrow but marked late, so it counts as overdue: 100 + 500 = 600, oldest
  // first.
  expect(lidos.vencido).toMatchObject({ totalCentavos: 600, itens: [{ valorCentavos: 100 }, { valorCentavos: 500 }] })
  // The window runs from the 11th to the 17th: 300 gets in, while 7,000 on the 18th stays out.
  // Days without entries still count towards the seven.
  expect([lidos.hoje.totalCentavos, lidos.proximosTotalCentavos, lidos.proximos.length]).toEqual([200, 300, 7])
  const vazio = separarPorVencimento([], HOJE)
  // 1,000 in the account minus the 200 due today closes at 800; the overdue 600 is reported apart.
  expect(fechamentoDiario(1_000, lidos, vazio)).toMatchObject({ fechaODiaCentavos: 800, pagarVencidoCentavos: 600 })
  // An invalid day empties every group instead of comparing dates against it.
  expect(separarPorVencimento([movimento(HOJE, 1)], 'x')).toMatchObject({ hoje: { quantos: 0 }, proximos: [] })
})

test('a conta vencida que se remarcou para hoje continua vencida desde o dia dela', () => {
  const remarcada = { ...movimento(HOJE, 100, 'atrasado'), vencimento: '2026-03-01' }
  const { itens } = separarPorVencimento([movimento('2026-03-05', 500), remarcada], HOJE).vencido
  // The original due date, 1 March, puts the smaller bill ahead of the 500 from 5 March.
  expect(itens.map(vencidoDesde)).toEqual(['2026-03-01', '2026-03-05'])
  // A due date later than the movement's day does not postpone it: the earlier one wins.
  expect(vencidoDesde({ data: '2026-03-09', vencimento: '2026-03-20' })).toBe('2026-03-09')
})

const fatura = (mudancas: Partial<Fatura>): Fatura =>
  ({ id: Math.random().toString(), clienteId: 'a', status: 'Emitida', valorCentavos: 1_000, ...mudancas }) as Fatura

test('cobra-se primeiro quem deve mais, e o previsto não se cobra', () => {
  const devem = vencidoPorCliente(
    [
      fatura({ dataVencimento: '2026-02-26' }),
      fatura({ dataVencimento: '2026-01-24' }),
      fatura({ dataVencimento: '2026-01-24', status: 'Prevista' }),
      fatura({ dataVencimento: '2026-03-10' }),
      fatura({ dataVencimento: '2026-03-01', clienteId: '', valorCentavos: 5_000 }),
    ],
    HOJE,
  )
  // A missing client is grouped under a dash. Client "a" adds two invoices of 1,000, and its delay
  // is that of the older one: 24 January to 10 March is 45 days. The one due today is left out.
  expect(devem).toEqual([
    { clienteId: '—', vencidoCentavos: 5_000, faturas: 1, maiorAtrasoDias: 9 },
    { clienteId: 'a', vencidoCentavos: 2_000, faturas: 2, maiorAtrasoDias: 45 },
  ])
})

test('o recebido do mês se mede contra o que já venceu', () => {
  const faturas = [
    fatura({ dataVencimento: '2026-03-05', status: 'Paga' }),
    fatura({ dataVencimento: '2026-03-06' }),
    fatura({ dataVencimento: '2026-03-25', status: 'Prevista', valorCentavos: 2_000 }),
    fatura({ dataVencimento: '2026-03-05', status: 'Cancelada' }),
  ]
  // The cancelled invoice leaves both bases: 1,000 received out of 4,000 expected is 25%, and out
  // of the 2,000 already due is 50%.
  expect(recebidoNoMes(faturas, HOJE)).toMatchObject({ faturas: 3, pagas: 1, pctDoPrevisto: 25, pctDoVencido: 50 })
})

/**
 * Sits exactly on the 10% target, so each variation below crosses a single border.
 */
const linha = {
  receitaCentavos: 100_000,
  custoDiretoCentavos: 80_000,
  custoDeFolhaCentavos: 50_000,
  resultadoCentavos: 10_000,
  resultadoPct: 10,
  implantacaoPrevistaCentavos: null,
  mesesParaPagarImplantacao: null,
}

test('no alvo não é apertado, e sem fatura não é prejuízo', () => {
  const contratos = [
    linha,
    { ...linha, resultadoPct: 9.9 },
    { ...linha, resultadoCentavos: -5_000, resultadoPct: -5 },
    { ...linha, receitaCentavos: 0, resultadoCentavos: -80_000, resultadoPct: 0 },
  ]
  const margem = {
    linhas: contratos as never,
    custoSemContratoCentavos: 9_000,
    postosSemContrato: ['A', 'B', 'C', 'D'],
  }
  // A negative target is refused and the default of 10 applies, as the next assertions show.
  const saude = saudeDosContratos(margem, -3)
  expect(saude.linhas.map(({ nivel }) => nivel)).toEqual(['saudavel', 'apertado', 'prejuizo', 'sem-receita'])
  expect([saude.alvoPct, saude.cobertura]).toEqual([10, expect.stringContaining('(A, B, C…)')])
  // One alert for the missing payroll and one for the setup cost that is never paid back; at 10%
  // the margin itself raises none.
  expect(alertasDoContrato({ ...linha, custoDeFolhaCentavos: 0, implantacaoPrevistaCentavos: 1_000 })).toHaveLength(2)
})

test('o contrato vencido com encerramento avisado aparece uma vez só, entre os que saem', () => {
  const contrato = { id: 'c', status: 'Ativo', vigenciaFim: '2026-02-28' } as never
  const aviso = { contratoId: 'c', tipo: 'notificado', quando: '2026-02-01', dataEfeito: '2026-03-31' } as const
  // The contract ended on 28 February, so without a notice it reads as expired. The notice takes
  // effect on 31 March, still ahead, and replaces that reading instead of adding a second entry.
  expect(contratosParaAgir([contrato], [], HOJE)).toMatchObject([{ leitura: { situacao: 'vencido' } }])
  expect(contratosParaAgir([contrato], [aviso], HOJE)).toMatchObject([{ leitura: { situacao: 'encerrando' } }])
})
