/*
 * Follows an accepted proposal into the contract and post planned from it. The fixtures give one
 * complete accepted proposal, a builder for the paper sent to the client, and a shortcut that
 * applies overrides and runs planoDoContrato on a fixed day. The first tests cover which source
 * wins, the start day, the yearly values and the refusals; the later ones call the smaller helpers
 * directly for working hours, team size and equipment.
 */
import { expect, test } from 'vitest'
import type { PapelEnviado, Proposta } from '../propostas/tipos'
import {
  bensPrevistosDoPosto,
  type ContratoEPosto,
  estruturaDoContrato,
  funcoesDaProposta,
  numeroDoContrato,
  planoDoContrato,
  valorMensalAceito,
} from './planoDoContrato'

const HOJE = '2026-12-10'
/**
 * With modo 'pessoas' the quantity is already a head count, so 4 stays 4 in the contract instead
 * of being multiplied by the team a post needs.
 */
const GUARDA = {
  cargo: 'Vigilante',
  quantidade: 4,
  modo: 'pessoas',
  jornada: '12x36',
  horaInicio: '07:00',
  horaFim: '19:00',
} as const
/**
 * Has no papelEnviado, so tests that don't add one read the items, place and start from the
 * proposal itself.
 */
const ACEITA: Proposta = {
  id: 'p1',
  numero: '2026/0007',
  status: 'Aceita',
  clienteId: 'cli',
  clienteNome: 'Clube Náutico',
  local: 'Sede',
  itens: [GUARDA],
  valores: { totalMensalCentavos: 3_000_000, totalAnualCentavos: 36_000_000, pessoas: 4, enviadaEm: '2026-12-01' },
  aceite: { nome: 'Dora', totalMensalCentavos: 3_000_000, em: '2026-12-09T12:00:00Z' },
}
/**
 * Having itens makes the paper's own start and company count, even when undefined. The empty dados
 * also hides the proposal's local, so the place falls back to the client's name.
 */
const papel = (resto: Partial<PapelEnviado>) =>
  ({ itens: [GUARDA], estrutura: [], dados: {}, ...resto }) as PapelEnviado
const plano = (mudanca: Partial<Proposta>, hoje = HOJE) => planoDoContrato({ ...ACEITA, ...mudanca }, hoje)

test('o contrato tem o que o cliente aceitou, e não o que se mudou depois', () => {
  const papelEnviado = papel({
    itens: [GUARDA],
    empresaId: 'vigilancia',
    clienteId: 'cli',
    dados: { local: 'Marina', prazoContratoMeses: 24 } as PapelEnviado['dados'],
  })
  // Each of these differs from the paper, so any of them showing up in the result would mean a
  // later edit had leaked into the contract.
  const depois = { itens: [{ ...GUARDA, quantidade: 2 }], empresaId: 'servicos', clienteId: 'outro', local: 'Sede' }
  // The paper gives no start, so the contract begins today; 24 months from 2026-12-10 reach
  // 2028-12-10, and the day before is the last one of the term.
  expect(plano({ ...depois, papelEnviado })).toEqual({
    contrato: {
      numero: 'C-2026/0007',
      clienteId: 'cli',
      descricao: 'Contrato gerado da proposta 2026/0007, aceita por Dora',
      valorMensalCentavos: 3_000_000,
      diaVencimento: 10,
      vigenciaInicio: HOJE,
      reajusteIndice: 'Dissídio da categoria',
      status: 'Ativo',
      apelidoPosto: 'Marina',
      funcoes: [
        {
          funcao: 'Vigilante',
          quantidade: 4,
          escala: '12x36',
          horaInicio: '07:00',
          horaFim: '19:00',
          horario: '12x36 · 07:00 às 19:00',
        },
      ],
      propostaOrigemId: 'p1',
      empresaId: 'vigilancia',
      observacao: 'Prazo aceito: 24 meses, até 09/12/2028.',
    },
    posto: expect.objectContaining({ nome: 'Marina', clienteId: 'cli', status: 'Ativo' }),
  })
})

test('o papel que dá outro valor ao segundo ano deixa-o escrito no contrato, que fatura o aceito', () => {
  const ano = { meses: 6, deMes: '2026-07', ateMes: '2026-12', modoTributo: 'calculado', avisos: [], totalCentavos: 1 }
  const porAno = [
    { ...ano, ano: 2026, mensalCentavos: 3_000_000, porFora: [], temPisCofins: true },
    { ...ano, ano: 2027, mensalCentavos: 2_890_000, porFora: [{ rotulo: 'CBS', pct: 0.9 }], temPisCofins: false },
  ]
  const dados = { porAno, prazoContratoMeses: 12 } as unknown as PapelEnviado['dados']
  // The month asked for starts on 2026-12-01, before today. The contract therefore begins on
  // 2026-12-10, but the term still counts from the first of the month: 12 months, less a day, end
  // on 30/11/2027.
  const papelEnviado = papel({ dados, inicioVigencia: '2026-12' })
  // The cast assumes a plan and not a refusal; with a refusal contrato would be undefined and the
  // next line would throw.
  const { contrato } = plano({ papelEnviado }) as ContratoEPosto
  expect(contrato.valorMensalCentavos).toBe(3_000_000)
  expect(contrato.valoresAceitosPorAno).toEqual([
    { ano: 2026, mensalCentavos: 3_000_000 },
    { ano: 2027, mensalCentavos: 2_890_000 },
  ])
  expect(contrato.observacao?.replace(/\s/g, ' ')).toBe(
    'Valor de cada ano na proposta aceita: 2026, R$ 30.000,00 por mês; 2027, R$ 28.900,00 por mês, com CBS por fora. O contrato fatura R$ 30.000,00 até o valor dele ser mudado. Prazo aceito: 12 meses, até 30/11/2027.',
  )
  // Aceita para dezembro, e só feita contrato em janeiro, o primeiro ano já não se fatura.
  expect(plano({ papelEnviado }, '2027-01-05')).toMatchObject({ contrato: { valorMensalCentavos: 2_890_000 } })
  // A paper without itens is read as the old kind, so the start comes from the proposal:
  // 2027-01-01, whose year picks 2.890.000 cents.
  const antigo = { papelEnviado: { dados } as PapelEnviado, inicioVigencia: '2027-01' }
  expect(plano(antigo)).toMatchObject({
    contrato: { vigenciaInicio: '2027-01-01', valorMensalCentavos: 2_890_000 },
  })
})

// A later month starts on its first day; a past or missing one gives today, so that months already
// gone are not billed.
test.each([
  ['2027-03', '2027-03-01'],
  ['2026-11', HOJE],
  [undefined, HOJE],
])('com início em %s, a vigência começa em %s', (inicioVigencia, dia) =>
  expect(plano({ papelEnviado: papel({ inicioVigencia }) })).toMatchObject({ contrato: { vigenciaInicio: dia } }),
)

test('o primeiro dia de serviço é o que a pessoa diz, também se já passou, e o valor do ano e o prazo seguem-no', () => {
  const ano = { meses: 6, deMes: '2026-07', ateMes: '2026-12', modoTributo: 'calculado', avisos: [], totalCentavos: 1 }
  // The year is built into the value, 2026 giving 2.026.000 cents, so the amount shows which year
  // was picked.
  const porAno = [2026, 2027].map(um => ({ ...ano, ano: um, mensalCentavos: um * 1_000, porFora: [] }))
  const dados = { porAno, prazoContratoMeses: 12 } as unknown as PapelEnviado['dados']
  const noDia = (inicio: string) =>
    (planoDoContrato({ ...ACEITA, papelEnviado: papel({ dados }) }, HOJE, { inicio }) as ContratoEPosto).contrato
  // An answered day is taken as it is, without being moved up to today. The term follows it as
  // well: 12 months from 2026-11-09, less a day, end on 08/11/2027.
  expect(noDia('2026-11-09')).toMatchObject({
    vigenciaInicio: '2026-11-09',
    valorMensalCentavos: 2_026_000,
    observacao: expect.stringContaining('até 08/11/2027'),
  })
  expect(noDia('2027-01-04')).toMatchObject({ vigenciaInicio: '2027-01-04', valorMensalCentavos: 2_027_000 })
})

// Each row spoils one requirement of an otherwise good proposal. Blank names and roles count as
// missing because they are trimmed first, and the value has to be missing from both valores and
// aceite before it is refused.
test.each<[string, Partial<Proposta>]>([
  ['A proposta não foi encontrada', { id: '' }],
  ['Cadastre o cliente primeiro', { clienteId: '' }],
  ['não tem o aceite do cliente', { status: 'Enviada' }],
  ['não tem o aceite do cliente', { aceite: { ...ACEITA.aceite!, nome: ' ' } }],
  ['não tem o valor mensal aceito', { valores: undefined, aceite: { ...ACEITA.aceite!, totalMensalCentavos: 0 } }],
  ['não tem funções', { itens: [{ ...GUARDA, cargo: ' ' }] }],
])('recusa: %s', (frase, mudanca) => expect(plano(mudanca)).toEqual({ recusa: expect.stringContaining(frase) }))

test('o número, o valor e o nome do lugar quando falta o de costume', () => {
  // A number that numeroDaProposta doesn't recognise gives way to the id, so the contract still
  // gets a number.
  expect(numeroDoContrato({ id: 'p1', numero: 'rascunho' })).toBe('C-p1')
  // Zero is skipped like a missing value, and the amount in the acceptance is used.
  expect(valorMensalAceito({ valores: { ...ACEITA.valores!, totalMensalCentavos: 0 }, aceite: ACEITA.aceite })).toBe(
    3_000_000,
  )
  // With neither place nor client name, the post gets a generic name while the contract's nickname
  // stays empty.
  expect(plano({ local: '', clienteNome: '' })).toMatchObject({
    posto: { nome: 'Posto' },
    contrato: { apelidoPosto: '' },
  })
})

// The shift name is used when neither schedule nor valid hours are there, and 'cedo' is left out
// of the text because it isn't a clock time. A quantity of 0 still gives one person.
test.each([
  [{ jornada: '12x36', horaInicio: '07:00' }, '12x36 · a partir de 07:00'],
  [{ jornada: '', horaFim: '19:00' }, 'até 19:00'],
  [{ jornada: '', turno: 'noturno' }, 'noturno'],
  [{ jornada: '5x2', horaInicio: 'cedo' }, '5x2'],
])('o horário de %j é "%s"', (item, horario) =>
  expect(funcoesDaProposta([{ cargo: 'Porteiro', quantidade: 0, ...item }])).toMatchObject([
    { quantidade: 1, horario },
  ]),
)

// The quantity sold is multiplied by the people needed to fill those hours: a 12x36 post open from
// 07:00 to 07:00 takes 4, so two of them take 8, and one night takes 2. In the last row the 3 are
// people already and stay 3.
test.each([
  ['um dia inteiro', { horaInicio: '07:00', horaFim: '07:00' }, 4],
  ['dois dias inteiros', { quantidade: 2, horaInicio: '07:00', horaFim: '07:00' }, 8],
  ['uma noite', { horaInicio: '19:00', horaFim: '07:00' }, 2],
  ['um balcão em dias úteis', { jornada: '5x2', horaInicio: '08:00', horaFim: '18:00' }, 1],
  ['gente já contada', { quantidade: 3, modo: 'pessoas' as const, horaInicio: '07:00', horaFim: '07:00' }, 3],
])('um posto de %s tem a equipe que o preenche', (_, item, quantidade) =>
  expect(funcoesDaProposta([{ cargo: 'Porteiro', quantidade: 1, jornada: '12x36', ...item }], HOJE)).toMatchObject([
    { quantidade },
  ]),
)

test('o que se vendeu com cada função vai com ela ao contrato e ao posto', () => {
  const itens = [
    { ...GUARDA, periculosidade: true, todosOsDias: true },
    { ...GUARDA, cargo: 'Auxiliar de Limpeza', periculosidade: false, insalubridadePct: 20 },
  ]
  const { contrato, posto } = plano({ itens }) as ContratoEPosto
  const [guarda, limpeza] = contrato.funcoes!
  expect(guarda).toMatchObject({ periculosidade: true, todosOsDias: true })
  // An extra that wasn't sold is left out altogether rather than stored as false or zero.
  expect(guarda).not.toHaveProperty('insalubridadePct')
  expect(limpeza).toMatchObject({ insalubridadePct: 20 })
  expect(limpeza).not.toHaveProperty('periculosidade')
  // Equal but not the same object: the post gets a deep copy, so editing one list later doesn't
  // change the other.
  expect(posto.previstos).toEqual(contrato.funcoes)
})

test('os equipamentos viram o resumo do contrato e os bens do posto', () => {
  const radio = { nome: 'Rádio HT', modo: 'comprar', aquisicaoUnitariaCentavos: 60_000 } as const
  // The two radios differ in accent, case and spacing, yet become one kind of asset with 2 + 3 = 5
  // units under the first spelling. For the costs they stay separate lines, because their
  // amortisation and reuse differ.
  const itens = [
    { ...radio, quantidade: 2 },
    { ...radio, nome: 'radio  ht', quantidade: 3, amortizarMeses: 24, reaproveitavel: false },
    { nome: 'Papel', quantidade: 4, tipoItem: 'consumo', modo: 'alugar', mensalUnitarioCentavos: 1_000 } as const,
    { nome: 'Guarita', quantidade: 1 },
    { nome: 'Cone', quantidade: 0 },
  ]
  // Without a term the default of 12 months applies. Both radio lines make up the investment,
  // 120.000 + 180.000, but the second is not reusable, so 120.000 comes back.
  expect(estruturaDoContrato(itens, undefined, 'p1')).toMatchObject({
    prazoMeses: 12,
    investimentoCentavos: 300_000,
    investimentoQueVoltaCentavos: 120_000,
    // 120.000 ÷ 12, 180.000 ÷ 24 e o aluguel.
    custoMensalCentavos: 10_000 + 7_500 + 4_000,
    propostaId: 'p1',
  })
  // Radios go with the team because their name matches the pattern for carried items; consumables
  // stay at the post and are counted by month. The cone, with quantity 0, is dropped.
  expect(bensPrevistosDoPosto(itens)).toEqual([
    { categoria: 'Rádio HT', quantidade: 5, alocacao: 'com-a-equipe', tipoItem: 'patrimoniado' },
    { categoria: 'Papel', quantidade: 4, alocacao: 'no-posto', tipoItem: 'consumo', periodo: 'mes' },
    { categoria: 'Guarita', quantidade: 1, alocacao: 'no-posto', tipoItem: 'patrimoniado' },
  ])
  expect(estruturaDoContrato([], 12, 'p1')).toBeUndefined()
})
