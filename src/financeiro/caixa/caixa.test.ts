/*
 * Checks the cash rules on plain data, without screen or database. One group builds lists of
 * movements and looks at the resulting balance, pending differences and notices; another validates
 * single entries; the last two look for a bill or invoice that a cash movement may already answer
 * to. Amounts are in centavos, written so that reais and cents stand apart: 100_00 is 100.00.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { diariasPorPagar } from '@/eventos/livros/diariasPorPagar'
import type { Fatura } from '@/faturamento/tipos'
import { contasQueAindaSeLancam, despesaDaContaFixa } from '../recorrentes/mesesDaContaFixa'
import { cobrancaDeContagem } from './contagem'
import { procuradorDeContaPorPagar, procuradorDeFaturaPorReceber } from './contaPorPagar'
import { estadoDoCaixa, resumoDoDiaDoCaixa } from './estadoDoCaixa'
import { type EntradaDoCaixa, validarMovimentoDeCaixa } from './movimento'
import { normalizarParametrosDoCaixa } from './parametros'
import type { MovimentoDeCaixa } from './tipos'

type Passo = Partial<MovimentoDeCaixa>

/**
 * The ceiling is 500.00, and differences up to 5.00 need no approval; the expected results below
 * rest on these two.
 */
const params = normalizarParametrosDoCaixa({ tetoCentavos: 500_00, limiteAprovacaoCentavos: 5_00 })
const ABRE: Passo = { tipo: 'abertura', valorCentavos: 100_00 }
const CONTA_90: Passo = { tipo: 'contagem', esperadoCentavos: 100_00, contadoCentavos: 90_00 }
/**
 * Has no tipo and relies on the acerto that estadoDe fills in.
 */
const FALTAM_10: Passo = { sentido: 'falta', valorCentavos: 10_00, motivo: 'Vale' }
/**
 * Short by 3.00, which is under the 5.00 of params but over the 1.00 stored in the movement
 * itself. It must go on waiting, so the stored limit is the one that counts.
 */
const ERA_ACIMA_DO_LIMITE: Passo = { ...CONTA_90, contadoCentavos: 97_00, limiteAprovacaoCentavos: 1_00 }
const paga = (valorCentavos: number, dia = '2026-05-10'): Passo => ({ tipo: 'pagamento', valorCentavos, dia })
const aprova = (refId: string, responsavel = 'Bia'): Passo => ({ tipo: 'aprovacao', refId, responsavel })

/**
 * Completes each step into a full movement, with the step's own fields winning. Ids follow
 * position, so aprova('m1') approves the second step. The position is also the last digit of the
 * seconds, which fits lists of up to ten steps.
 */
const estadoDe = (passos: Passo[]) =>
  estadoDoCaixa(
    'c',
    passos.map((passo, i) => ({
      id: `m${i}`,
      contaId: 'c',
      tipo: 'acerto',
      valorCentavos: 0,
      responsavel: 'Ana',
      dia: '2026-05-10',
      em: `2026-05-10T15:00:0${i}Z`,
      ...passo,
    })),
    params,
  )

// The numbers are balance, pending count and accepted shortages. An empty notice matches anything,
// so those rows prove only the numbers. In the retroactive case the count of 98.00 is 2.00 short
// and accepted at once, and the payment of 20.00 then leaves 78.00. Reopening with 95.00 differs
// by exactly 5.00 and passes, so the limit is inclusive. The name ' ANA ' must be taken as the Ana
// who counted.
test.each<[string, Passo[], number, number, number, string]>([
  ['o que veio antes da abertura fica fora', [paga(30_00), ABRE], 100_00, 0, 0, '1 lançamento(s) anteriores'],
  ['sem abertura parte de zero', [paga(30_00)], -30_00, 0, 0, 'nunca foi aberto'],
  ['a falta espera', [ABRE, CONTA_90], 100_00, 1, 0, 'esperando aprovação de outra pessoa'],
  ['outra pessoa aprova', [ABRE, CONTA_90, aprova('m1')], 90_00, 0, 10_00, ''],
  ['quem contou não aprova', [ABRE, CONTA_90, aprova('m1', ' ANA ')], 100_00, 1, 0, 'assinada por quem fez'],
  ['a recontagem substitui', [ABRE, CONTA_90, CONTA_90, aprova('m2')], 90_00, 0, 10_00, 'Substituída'],
  ['a contagem substitui o acerto', [ABRE, FALTAM_10, CONTA_90, aprova('m2')], 90_00, 0, 10_00, 'Substituída'],
  ['e o acerto igual, a contagem', [ABRE, CONTA_90, FALTAM_10, aprova('m2')], 90_00, 0, 10_00, 'Substituída'],
  ['dois acertos são dois', [ABRE, FALTAM_10, FALTAM_10], 100_00, 2, 0, ''],
  ['subir o limite não aceita as duas', [ABRE, ERA_ACIMA_DO_LIMITE, ERA_ACIMA_DO_LIMITE], 100_00, 1, 0, ''],
  [
    'o retroativo fica no saldo',
    [ABRE, { ...CONTA_90, dia: '2026-05-12', contadoCentavos: 98_00 }, paga(20_00, '2026-05-11')],
    78_00,
    0,
    2_00,
    'data retroativa',
  ],
  ['reabrir dentro do limite vale já', [ABRE, { ...ABRE, valorCentavos: 95_00, motivo: 'Troco' }], 95_00, 0, 5_00, ''],
  ['reabrir acima espera', [ABRE, { ...ABRE, valorCentavos: 10_00, motivo: 'Troco' }], 100_00, 1, 0, 'Reabertura de'],
  [
    'o acerto aprovado passa do teto',
    [ABRE, { sentido: 'sobra', valorCentavos: 450_00, motivo: 'x' }, aprova('m1')],
    550_00,
    0,
    0,
    'faça uma sangria',
  ],
])('%s', (_, passos, saldo, pendentes, faltas, aviso) => {
  const estado = estadoDe(passos)
  expect([estado.saldoCentavos, estado.pendentes.length, estado.faltasCentavos]).toEqual([saldo, pendentes, faltas])
  expect([...estado.avisos, ...estado.linhas.map(linha => linha.aviso)].join()).toContain(aviso)
})

test('o dia abre com o que o anterior deixou, e a contagem é cobrada depois do prazo', () => {
  const estado = estadoDe([ABRE, { ...CONTA_90, contadoCentavos: 100_00 }, paga(20_00, '2026-05-11')])
  // The 11th opens with the 100.00 counted on the 10th and closes with 80.00 after the payment.
  // contagem is null because the count belongs to the day before.
  expect(resumoDoDiaDoCaixa(estado, '2026-05-11')).toMatchObject({
    aberturaCentavos: 100_00,
    saidasCentavos: 20_00,
    fechamentoCentavos: 80_00,
    contagem: null,
  })
  const frase = (diasSemContarParaCobrar: number) =>
    cobrancaDeContagem(estado, '2026-05-13', { ...params, diasSemContarParaCobrar }).frase
  // From the 10th to the 13th are 3 days: a limit of 2 is exceeded, a limit of 3 is only reached
  // and asks for nothing.
  expect([frase(2), frase(3)]).toEqual(['Última contagem há 3 dia(s). Conte o dinheiro e feche o dia.', null])
})

test.each<[Partial<EntradaDoCaixa>, boolean, string]>([
  [{ tipo: 'abertura', valorCentavos: 0 }, false, 'aceito'],
  [{ tipo: 'recebimento', valorCentavos: 0 }, true, 'maior que zero'],
  [{ responsavel: ' ' }, true, 'Diga quem está com o dinheiro'],
  [{}, false, 'Abra o caixa primeiro'],
  [{ tipo: 'abertura' }, true, 'já está aberto'],
  [{ tipo: 'acerto', sentido: 'falta' }, true, 'Acerto exige motivo'],
  [{ tipo: 'pagamento', motivo: 'Café' }, true, 'Escolha a categoria'],
  [{ tipo: 'pagamento', motivo: 'Café', categoriaId: 'x' }, true, 'aceito Sem posto nem setor'],
  [{}, true, 'Escolha a conta de destino'],
  [{ contraContaId: 'b', valorCentavos: 100_01 }, true, 'não tem cheque especial'],
  [{ tipo: 'suprimento', contraContaId: 'b', valorCentavos: 400_01 }, true, 'aceito Passa do teto'],
])('%j, com o caixa aberto: %s → %s', (campos, caixaAberto, resposta) => {
  // The defaults form a sangria of 10.00 by Ana, and each case overrides only what it tests. An
  // empty case is thus a sangria without destination or reason.
  const entrada = { tipo: 'sangria', valorCentavos: 10_00, responsavel: 'Ana', ...campos } as const
  // Against this balance of 100.00, taking out 100.01 is refused, while adding 400.01 passes the
  // 500.00 ceiling and is still accepted with a notice.
  const conferido = validarMovimentoDeCaixa({ entrada, caixaAberto, params, saldoAtualCentavos: 100_00 })
  expect(conferido.ok ? `aceito ${conferido.avisos}` : conferido.erro).toContain(resposta)
})

// The 340.00 case is 215.00 of ISS plus 125.00 of PIS, due on the same day. In the patterns, the
// dot after R$ accepts whatever single character separates it from the figure.
test.each<[number, string, RegExp | null, string?]>([
  [120_00, 'Botijão', /^Há uma conta por pagar deste valor: Gás, vence em 10\/05\/2026\. Se é ela, dê a baixa/],
  [150_00, 'Ana', /^Há uma diária deste valor na fila: Diária de Ana, por pagar, da noite de 24\/04\/2026/],
  [119_00, 'Botijão', null],
  [0, '', null],
  [
    90_00,
    'Alarme',
    /^"Alarme" se repete, e a conta de 06\/2026 ainda vai ser lançada sozinha\. Se é esta, .* e dê a baixa/,
  ],
  [90_00, 'Flores', null],
  [340_00, 'Guia de impostos', /^São 2 tributos por pagar, que vencem em 08\/05\. Se é isto, dê a baixa/],
  // A de junho também se vai lançar, mas a que se atrasou vem antes.
  [70_00, 'Seguro', /^Há R\$.70,00 por pagar a Seguro, com vencimento em 06\/04\/2026\. Se é esta conta, dê a baixa/],
  ...[410_00, 405_00].map((centavos): [number, string, RegExp, string] => [
    centavos,
    'Luz',
    /^Luz, R\$.400,00 estimados: se é esta conta, corrija o valor dela para R\$.4\d\d,00 e dê a baixa/,
    'luz',
  ]),
])('antes de sair da gaveta %d para "%s", procura-se quem já o espera', (valorCentavos, motivo, aviso, categoriaId) => {
  const gas: Despesa = {
    id: 'g',
    descricao: 'Gás',
    status: 'Pendente',
    valorCentavos: 120_00,
    dataVencimento: '2026-05-10',
  }
  const tributo = (descricao: string, valorCentavos: number): Despesa => ({
    ...{ ...gas, id: descricao, descricao, valorCentavos },
    ...{ categoriaId: 'des-tributos', dataVencimento: '2026-05-08' },
  })
  const diaria = { id: 'p', eventoId: 'n', data: '2026-04-24', prestadorNome: 'Ana', diariaCentavos: 150_00 }
  const diarias = diariasPorPagar(
    [diaria as never],
    [{ id: 'n', status: 'Encerrado', encerradoEm: '2026-04-25' }],
    null,
  )
  // Starts in June, after the 8 May used as today, so Alarme has no expense yet and can only be
  // found among the bills still to be posted.
  const modelo = {
    id: 'alarme',
    descricao: 'Alarme',
    valorCentavos: 90_00,
    diaVencimento: 5,
    vigenciaInicio: '2026-06',
  }
  // Also posted for April below, so Seguro can be found both as overdue and as still to come. The
  // 5th of April 2026 is a Sunday, and the expected due date is the 6th.
  const seguro = { ...modelo, id: 'seguro', descricao: 'Seguro', valorCentavos: 70_00 }
  // The estimated amount lets 410.00 and 405.00 find this 400.00 bill, whereas the 120.00 of Gás
  // isn't found with 119.00.
  const luz = { ...modelo, descricao: 'Luz', categoriaId: 'luz', valorCentavos: 400_00, valorEstimado: true }
  const procurar = procuradorDeContaPorPagar({
    despesas: [
      gas,
      tributo('ISS', 215_00),
      tributo('PIS', 125_00),
      { ...despesaDaContaFixa(luz, '2026-05', {}, 'rotina'), id: 'luz' },
      { ...despesaDaContaFixa(seguro, '2026-04', {}, 'rotina'), id: 'seguro' },
      ...diarias,
    ],
    porLancar: contasQueAindaSeLancam({
      contas: [modelo, seguro],
      lancadas: [],
      hoje: '2026-05-08',
      ate: '2026-05-08',
    }),
    contaId: 'c',
  })
  const achado = procurar({ dia: '2026-05-08', valorCentavos, motivo, categoriaId })
  if (aviso) expect(achado).toMatch(aviso)
  else expect(achado).toBeNull()
})

test.each([
  ['do valor dela', 900_00, 'Emitida', /^Há uma fatura por receber deste valor: Fatura 92, vence em 05\/05\/2026/],
  ['de outro valor', 901_00, 'Emitida', null],
  ['já recebida', 900_00, 'Paga', null],
  ['ainda por emitir', 900_00, 'Prevista', null],
] as const)('o que entra na gaveta, e a fatura que ainda se cobra: %s', (_, valorCentavos, status, aviso) => {
  // Of the cases here, only the status Emitida with the exact 900.00 is expected to match.
  const fatura: Fatura = { id: 'f', numero: '92', clienteId: 'c', status, valorCentavos: 900_00 }
  const procurar = procuradorDeFaturaPorReceber([{ ...fatura, dataVencimento: '2026-05-05' }])
  const achado = procurar({ dia: '2026-05-08', valorCentavos, motivo: 'Pagou em dinheiro' })
  if (aviso) expect(achado).toMatch(aviso)
  else expect(achado).toBeNull()
})
