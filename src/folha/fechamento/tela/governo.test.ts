/*
 * Checks the rules behind the eSocial closing screen without rendering it: the state of the 13th
 * salary, the month's steps, the estimated tax guides and the comparison spreadsheet. Small
 * builders supply valid default events and payrolls, and each test overrides only the fields it is
 * about. Most guide tests turn on two questions, which month an amount belongs to and which
 * company owes it. Amounts are integer cents, written like 5_47 for 5,47.
 */
import { expect, test } from 'vitest'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { Funcionario } from '@/cadastro/tipos'
import { guiasDoMes } from '@/esocial/mes/guiasDoMes'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '@/esocial/tipos'
import { resultadoDeTeste } from '../../calculo/paraTestes'
import type { FolhaComplementar } from '../../diferencas/tipos'
import type { FolhaFechada } from '../../folhaFechada'
import type { Rescisao } from '../../rescisao/rescisaoConfirmada'
import { conferenciaEmCsv } from './conferenciaEmCsv'
import { passosDoMes } from './passosDoMes'
import { situacaoDoDecimoNoEsocial } from './situacaoDoDecimo'

/**
 * The defaults describe an annual S-1200 of company 'a' in production. resto is spread last, so
 * any of them can be overridden.
 */
const evento = (situacao: SituacaoDoEventoEsocial, resto: Partial<EventoEsocial> = {}): EventoEsocial => ({
  id: '',
  codigo: 'S-1200',
  competencia: '2026',
  empresaId: 'a',
  ambiente: 'producao',
  situacao,
  ...resto,
})
/**
 * The date is a parameter, which keeps the deadline cases independent of the real clock.
 */
const decimo = (eventos: EventoEsocial[], hoje = '2026-12-01') =>
  situacaoDoDecimoNoEsocial({ ano: 2026, eventos, empresaId: 'a', ambiente: 'producao', executa: true, hoje })

// The day before, the day itself and the day after the deadline, because each side of it has its
// own wording.
test.each([
  ['2026-12-19', 'Prazo da folha do 13º no eSocial: 20/12/2026 (faltam 1 dia).'],
  ['2026-12-20', 'Prazo da folha do 13º no eSocial: 20/12/2026 — é hoje.'],
  ['2026-12-21', 'O prazo da folha do 13º no eSocial era 20/12/2026 — passou há 1 dia(s).'],
])('o prazo do 13º em %s', (hoje, frase) => expect(decimo([], hoje).avisoDoPrazo).toBe(frase))

// An event that is deleted, from another environment or from the monthly period '2026-12' does not
// count, so the first case finds none. In the second, four events give 2 missing: the sent and the
// rejected one, as the replaced one drops out. The last two have every remuneration accepted and
// are held back by the S-1299 itself, first queued and then accepted.
test.each([
  [
    [evento('excluido'), evento('aceito', { ambiente: 'falso' }), evento('aceito', { competencia: '2026-12' })],
    'Nenhuma',
  ],
  [[evento('aceito'), evento('enviado'), evento('rejeitado'), evento('substituido')], 'Faltam 2 remuneração(ões)'],
  [[evento('aceito'), evento('na_fila', { codigo: 'S-1299' })], 'ainda está processando'],
  [[evento('aceito'), evento('aceito', { codigo: 'S-1299' })], 'está FECHADO'],
])('o ano não fecha no eSocial (%#)', (eventos, frase) => expect(decimo(eventos).podeFechar.motivo).toContain(frase))

// The branch has no events of its own here. The closed state comes from the record alone, and it
// must both allow reopening and block generating.
test('o 13º que a matriz fechou reabre-se também pela filial', () => {
  const { podeReabrir, podeGerar } = situacaoDoDecimoNoEsocial({
    ano: 2026,
    eventos: [],
    empresaId: 'filial',
    ambiente: 'producao',
    registro: { situacao: 'fechada' },
    decimo: { situacao: 'fechada', totais: { pessoas: 1 } },
    executa: true,
    hoje: '2026-12-21',
  })
  expect([podeReabrir, podeGerar.motivo]).toEqual([true, expect.stringContaining('está FECHADO')])
})

// Acceptance of every event is not enough: a positive retidos count for a code moves that code's
// step, and only that one, to 'atencao'. A record without retidos counts as having none.
test.each([
  [undefined, ['feito', 'feito']],
  [{ 'S-1200': 1, 'S-1210': 0 }, ['atencao', 'feito']],
  [{ 'S-1200': 0, 'S-1210': 2 }, ['feito', 'atencao']],
])('com tudo aceito e os retidos %j, os passos dos envios ficam %j', (retidos, estados) => {
  const registro = { situacao: 'aberta', retidos } as CompetenciaDoEsocial
  const eventos = [evento('aceito'), evento('aceito', { codigo: 'S-1210' })]
  const passos = passosDoMes({ fechamento: null, ambiente: 'producao', registro, eventos, cadastrosEmAberto: [] })
  // Positions 3 and 4 hold the S-1200 and S-1210 submission steps, in that order.
  expect(passos.slice(3, 5).map(({ estado }) => estado)).toEqual(estados)
})

// The rejected S-2200 holds step 3, the rejected S-1200 holds step 4, and the per-person
// difference outside the tolerance holds step 6. The closing step must come after that check, with
// the steps behind it still pending.
test('confere-se cada pessoa antes de fechar no eSocial, e a empresa depois; a admissão recusada segura a folha', () => {
  const diferenca = {
    item: 'fgts',
    folhaCentavos: 9,
    governoCentavos: 1,
    diferencaCentavos: -8,
    dentroDaTolerancia: false,
  }
  const conferencia = { trabalhador: { diferencas: [diferenca], conferidos: 1 } }
  const passos = passosDoMes({
    fechamento: null,
    ambiente: 'producao',
    registro: { situacao: 'aberta', conferencia } as CompetenciaDoEsocial,
    eventos: [evento('aceito'), evento('rejeitado')],
    cadastrosEmAberto: [evento('rejeitado', { codigo: 'S-2200' }), evento('na_fila', { codigo: 'S-1010' })],
  })
  // Reduces each step needing attention to its number followed by its actions. The [] default is
  // needed because step 6 has none.
  const emFoco = passos.flatMap(({ numero, estado, acoes = [] }) => (estado === 'atencao' ? [[numero, ...acoes]] : []))
  expect(emFoco).toEqual([[3, 'corrigir'], [4, 'corrigir'], [6]])
  expect(passos[6]!.titulo).toBe('Fechar o mês no eSocial (S-1299)')
  expect(passos.slice(7).map(({ estado }) => estado)).toEqual(['pendente', 'pendente'])
})

// Social security is 100 + 1000 + 300 = 1400, using the 300 already withheld on the vacation and
// not the 400 due for the month. Subtracting the family allowance of 65 gives 1335. With no people
// or payments supplied, the income tax stays null rather than zero.
test('a guia estimada soma o INSS que as férias já retiveram e abate o salário-família', () => {
  const ferias = { recibos: [], inssDoMesCentavos: 400, inssRetidoCentavos: 300, baseInssCentavos: 0, dias: 20 }
  const r = resultadoDeTeste({ inss: 100, inssPatronal: 1000, salarioFamilia: 65, ferias })
  expect(guiasDoMes({ folhaDoMes: { linhas: [{ r }] } as FolhaFechada }, null, '2026-01')?.guias).toMatchObject({
    origem: 'folha',
    dctfweb: { previdenciaCentavos: 1400, irrfCentavos: null, totalCentavos: 1335 },
  })
})

/**
 * By default a December supplement paid in January, so the month it belongs to and the month it is
 * paid in can be told apart.
 */
const complementar = (resto: Partial<FolhaComplementar> = {}) => {
  const encargos = { inssCentavos: 5_47, inssPatronalCentavos: 12_17, fgtsCentavos: 4_87 }
  return {
    ...{ competencia: '2025-12', pagamentoEm: '2026-01-20', opcaoEsocial: 'retificar', canceladaEm: null },
    linhas: [{ funcionarioId: 'ana', irrfCentavos: 7_00, ...encargos }],
    ...resto,
  } as FolhaComplementar
}

// Social security is 5,47 + 12,17 = 17,64. Declared by 'pagamento', everything falls in January,
// when it is paid. Declared by 'retificar', the charges go back to December, while the income tax
// stays in the payment month.
test.each([
  ['pagamento', '2025-12', [0, 0, 0]],
  ['pagamento', '2026-01', [17_64, 4_87, 7_00]],
  ['retificar', '2025-12', [17_64, 4_87, 0]],
  ['retificar', '2026-01', [0, 0, 7_00]],
] as const)('a complementar que se declara por "%s" põe nas guias estimadas de %s %j', (opcaoEsocial, mes, valores) => {
  // The second supplement is cancelled and must add nothing; counting it would double each
  // expected amount.
  const complementares = [complementar({ opcaoEsocial }), complementar({ opcaoEsocial, canceladaEm: '2026-01-21' })]
  const folhaDoMes = { linhas: [] } as unknown as FolhaFechada
  const { dctfweb, fgtsCentavos } = guiasDoMes(
    { folhaDoMes, pagamentos: { complementares, rescisoes: [] } },
    new Map(),
    mes,
  )!.guias
  expect([dctfweb.previdenciaCentavos, fgtsCentavos, dctfweb.irrfCentavos]).toEqual(valores)
})

// January social security takes only the termination dated 5 January: 150,00 withheld plus 20% of
// the 2000,00 balance, 550,00. Income tax follows payment instead: 90,00 from the termination paid
// on 6 January plus 7,00 from the supplement, 97,00. Less the family allowance of 22,51, the total
// is 624,49.
test('a guia estimada conta também a rescisão e a complementar: o IRRF no mês em que se pagam, a previdência no da saída', () => {
  const verba = (id: string, centavos: number, tipo = 'desconto') => ({ id, centavos, tipo, natureza: 'salarial' })
  const liquidas = [verba('inss', 150_00), verba('irrf', 90_00), verba('salario-familia', 22_51, 'provento')]
  // The nature is overridden to 'liquido' for the deductions and the allowance, leaving the
  // balance as the only salary item in the employer's base.
  const termo = {
    verbas: [verba('saldo', 2000_00, 'provento'), ...liquidas.map(uma => ({ ...uma, natureza: 'liquido' }))],
  }
  // The two dates are separate on purpose: one termination leaves in January and is paid in
  // February, the other leaves in December and is paid in January.
  const saida = (dtDeslig: string, pagamentoEm: string) =>
    ({ funcionarioId: 'ana', dtDeslig, termo, origem: { calculo: { pagamentoEm } } }) as unknown as Rescisao
  const complementares = [complementar()]
  const rescisoes = [saida('2026-01-05', '2026-02-02'), saida('2025-12-28', '2026-01-06')]
  const dados = { folhaDoMes: { linhas: [] } as unknown as FolhaFechada, pagamentos: { complementares, rescisoes } }
  const pessoas = new Map([['ana', { id: 'ana', nome: 'Ana' } as Funcionario]])
  expect(guiasDoMes({ ...dados, inssPatronalPct: 20 }, pessoas, '2026-01')?.guias.dctfweb).toMatchObject({
    previdenciaCentavos: 550_00,
    irrfCentavos: 97_00,
    // O salário-família do termo volta na guia.
    totalCentavos: 624_49,
  })
})

// Both people now work for 'b' but belonged to 'a' through January, so the 7,00 and the 90,00 are
// owed by 'a' and nothing by 'b'. The answer must be the same when the supplement names no company
// and ownership has to come from the person's history.
test.each([
  ['só da empresa', 'a'],
  ['de todas as empresas', null],
])('na guia estimada, o que se pagou à parte é da empresa que a pessoa tinha então: a complementar %s', (_, daQual) => {
  const complementares = [complementar({ empresaId: daQual })]
  const verbas = [{ id: 'irrf', centavos: 90_00, tipo: 'desconto', natureza: 'liquido' }]
  const datas = { dtDeslig: '2026-01-05', origem: { calculo: { pagamentoEm: '2026-01-15' } } }
  const rescisoes = [{ funcionarioId: 'bia', termo: { verbas }, ...datas }] as unknown as Rescisao[]
  const passou = { empresaId: 'b', empresasAnteriores: [{ empresaId: 'a', ate: '2026-01' }] }
  const pessoas = new Map(['ana', 'bia'].map(id => [id, { id, nome: id, ...passou } as Funcionario]))
  const irrfDe = (empresaId: string) =>
    guiasDoMes(
      {
        folhaDoMes: { empresaId, linhas: [] } as unknown as FolhaFechada,
        pagamentos: { complementares, rescisoes },
      },
      pessoas,
      '2026-01',
    )?.guias.dctfweb.irrfCentavos
  expect([irrfDe('a'), irrfDe('b')]).toEqual([97_00, 0])
})

// December's payroll is paid on 7 January, so its 50,00 of income tax belongs to January's guide.
// A person who left on 30 December must still count, although January's own payroll has no lines.
test('a guia estimada tem o IRRF da folha do mês passado que se paga neste, também o de quem saiu depois de ela fechar', () => {
  const linha = { funcionarioId: 'bia', funcionarioNome: 'Bia', r: resultadoDeTeste({ irrf: 50_00 }) }
  const dezembro = { competencia: '2025-12', pagamentoEm: '2026-01-07', linhas: [linha] }
  const bia = { id: 'bia', nome: 'Bia', cpf: '529.982.247-25', vinculo: 'CLT', admissao: '2024-01-02' }
  const irrf = (saida: Partial<Funcionario>) =>
    guiasDoMes(
      {
        folhaDoMes: { competencia: '2026-01', linhas: [] } as unknown as FolhaFechada,
        folhaAnterior: dezembro as unknown as FolhaFechada,
      },
      new Map([['bia', { ...bia, ...saida } as Funcionario]]),
      '2026-01',
    )?.guias.dctfweb.irrfCentavos
  expect([irrf({}), irrf({ status: 'Desligado', desligamentoEm: '2025-12-30' })]).toEqual([50_00, 50_00])
})

// A part without differences still gets its count line. The difference is government minus
// payroll, 999 - 1000 = -1 cent, written as -0,01, and a missing probable cause becomes an empty
// quoted cell.
test('a planilha da conferência diz também quantos itens bateram', () => {
  const diferenca = {
    item: 'fgts',
    folhaCentavos: 1000,
    governoCentavos: 999,
    diferencaCentavos: -1,
    dentroDaTolerancia: true,
  }
  const csv = conferenciaEmCsv({
    trabalhador: { diferencas: [], conferidos: 8 },
    empresa: { diferencas: [diferenca], conferidos: 1 },
  })
  // Drops the header so that only the data lines are compared.
  expect(csv.split('\n').slice(1)).toEqual([
    '"Por pessoa";"8 itens bateram";;;;;;',
    '"Empresa";"Empresa";"FGTS";"10,00";"9,99";"-0,01";"sim";""',
    '"Empresa";"1 itens bateram";;;;;;',
  ])
})
