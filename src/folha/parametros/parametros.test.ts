/*
 * Checks the rules behind the payroll settings without a screen: payment days, the holiday agenda
 * by place, warning periods, drafts, and values that change from a given date. Most cases fix a
 * small configuration and compare the exact result, so dates depend on the real calendar of 2026
 * to 2028. Several tests are about time: a value raised in January must leave December as it was,
 * unless it is saved as a correction.
 */
import { apagarCampo } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { describe, expect, test } from 'vitest'
import { perfisNaCompetencia } from '@/beneficios/perfis/perfis'
import { cargosNaData } from '@/cadastro/cargos/passadoDosCargos'
import { avisosDoDpForaDoPadrao } from '@/cadastro/parametros/avisosDoDp'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { comAsMudancas, semOQueJaVale } from '@/cadastro/parametros/rascunho'
import type { FeriadoDefinido, FeriadoDoCatalogo } from '@/data/calendario/catalogoDeFeriados'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { MUNICIPIOS_RJ } from '@/data/endereco/municipiosRj'
import {
  agendaDeFeriadosPorLugar,
  avisosDosDiasSemExpediente,
  diaDeTodoAno,
  lugaresDosPostos,
} from './agendaDeFeriados'
import {
  diaDePagamentoDoDecimo,
  diaDePagamentoDoSalario,
  diaDoSalarioPelaForma,
  type VersaoDosDias,
} from './diasDePagamento'
import { escolherComoDeclarar } from './mesJaPago'
import { alteracoesComSeguirLei } from './seguirLei'
import { comOPassadoDasTarifas, comOPassadoDosPerfis, oQueValiaNosParametros } from './tela/desdeQuandoValem'
import { resumoDoDiaDePagamento, salvarDiaDePagamento } from './versoesDosDias'

describe('dias de pagamento', () => {
  const QUINTO: VersaoDosDias = {
    aPartirDe: '2026-01',
    salario: { forma: 'diaUtil', n: 5 },
    decimo: { primeira: '02-31', segunda: '12-20' },
  }
  // Three versions for one company, oldest first, as the lookup needs. The two of 2027 have no
  // `decimo`, which the thirteenth-salary case below relies on.
  const config = {
    diasDePagamento: {
      alfa: [
        QUINTO,
        { aPartirDe: '2027-01', salario: { forma: 'diaFixo', dia: 30 } },
        { aPartirDe: '2027-03', salario: { forma: 'diaFixo', dia: 5 } },
      ] satisfies VersaoDosDias[],
    },
  }

  // In November 2026 the 1st is a Sunday and the 2nd a holiday, so the fifth working day is
  // Saturday the 7th, and the bank rule brings it to Friday the 6th. Day 30 for February 2027
  // first becomes the 28th, a Sunday, and then goes back to the 26th.
  test.each([
    ['antes da primeira versão', '2025-12', null],
    ['o sábado conta', '2026-09', '2026-10-06'],
    ['o feriado não conta, e no sábado não há banco', '2026-10', '2026-11-06'],
    ['dia 30 num mês que acaba antes', '2027-02', '2027-02-26'],
    ['dia 5 é do mês seguinte', '2027-03', '2027-04-05'],
  ])('salário: %s', (_, mes, dia) => expect(diaDePagamentoDoSalario(config, 'alfa', mes)).toBe(dia))

  test('no último dia útil do ano os bancos não atendem: o salário de dezembro sai na véspera', () =>
    expect(diaDoSalarioPelaForma({ forma: 'ultimoDiaUtil' }, '2026-12', config)).toBe('2026-12-30'))

  test('só responde o que a versão em vigor da empresa diz', () => {
    expect(diaDePagamentoDoSalario(config, 'beta', '2026-09')).toBeNull()
    // In 2026 the 31st of February shrinks to the 28th. In November 2027 the version from March is
    // in force, and what it lacks is not inherited from the older one, hence null.
    expect([2026, 2027].map(ano => diaDePagamentoDoDecimo(config, 'alfa', ano, 'primeira'))).toEqual([
      '2026-02-28',
      null,
    ])
  })

  // Each case spreads its change over QUINTO, which replaces whole blocks. On refusal there is no
  // body to save, just the message.
  test.each([
    [{ aPartirDe: '2026-13' }, 'Escolha o mês a partir do qual vale.'],
    [{ aPartirDe: '2025-12' }, 'Não se muda o dia de pagamento de um mês que já passou.'],
    [{ decimo: { primeira: '30/11', segunda: '12-20' } }, 'As datas do 13º vão como MM-DD (ex.: 11-30).'],
    [{ adiantamento: { dia: Number.NaN } }, 'O dia do adiantamento vai de 1 a 31.'],
  ])('recusa %o', (mais, erro) =>
    expect(salvarDiaDePagamento({}, 'alfa', { ...QUINTO, ...mais }, '2026-01')).toEqual({ corpo: null, erro }),
  )

  test('a versão do mesmo mês toma o lugar da outra', () => {
    // The new version is empty and takes the place of the one with fixed day 30. Nothing is merged
    // from the old one, so its summary says there is nothing set, and the neighbours stay as they
    // were.
    const { corpo } = salvarDiaDePagamento(config.diasDePagamento, 'alfa', { aPartirDe: '2027-01' }, '2027-01')
    expect(corpo?.alfa?.map(resumoDoDiaDePagamento)).toEqual([
      'salário: Dia útil do mês seguinte (5º) · 13º: 02-31 e 12-20',
      'nada (o de sempre)',
      'salário: Dia fixo (dia 5)',
    ])
  })
})

test('a agenda diz o que vale sozinho, o que a empresa incluiu e o que falta confirmar em cada lugar', () => {
  const feriado = (dia: string, mais: object = {}): FeriadoDoCatalogo => ({
    dia,
    nome: dia,
    uf: 'RJ',
    municipio: 'Niterói',
    status: 'a-confirmar',
    ...mais,
  })
  // Cases by position: confirmed, to be confirmed, moved to the following Sunday, and one for the
  // whole state, without a city.
  const catalogo = [
    feriado('11-22', { status: 'confirmado' }),
    feriado('06-24'),
    feriado('08-11', { mover: 'domingo-seguinte' }),
    feriado('04-23', { municipio: undefined }),
  ]
  // The first two are the same city despite case and accent, and the suspended post still counts,
  // giving 2. The inactive post in Santos creates no place.
  const postos = [
    { uf: 'RJ', municipio: 'Niterói' },
    { uf: 'rj', municipio: 'NITEROI', status: 'Suspenso' },
    { uf: 'SP', municipio: 'Santos', status: 'Inativo' },
  ]
  const lugares = lugaresDosPostos(postos, { localPadrao: { uf: 'RJ', municipio: 'Rio de Janeiro' } })
  // The agenda holds 06-24 at index 0 and 11-22 at index 1. The second is already confirmed in the
  // catalogue, so index 1 comes back as repeated.
  const { grupos, aConfirmar, repetidosNaAgenda } = agendaDeFeriadosPorLugar(
    lugares,
    2026,
    [catalogo[1]!, catalogo[0]!],
    catalogo,
  )
  expect(grupos.map(({ lugar, ehCapital }) => [lugar.postos, lugar.padrao, ehCapital])).toEqual([
    [2, false, false],
    [0, true, true],
  ])
  // 11 August 2026 is a Tuesday, so the moved holiday lands on Sunday the 16th. The state holiday
  // of 04-23 also appears in the city's list.
  expect(grupos[0]?.linhas.map(({ dia, situacao, incluivel }) => [dia, situacao, incluivel])).toEqual([
    ['2026-04-23', 'a-confirmar', true],
    ['2026-06-24', 'na-agenda', false],
    ['2026-08-16', 'a-confirmar', false],
    ['2026-11-22', 'vale', false],
  ])
  expect([aConfirmar.length, repetidosNaAgenda]).toEqual([2, [1]])
})

test('o Corpus Christi do Rio vale sozinho uma vez em cada cidade, e quem já o tinha na agenda pode tirá-lo', () => {
  const cidades = Object.values(MUNICIPIOS_RJ).map(municipio => ({ uf: 'RJ', municipio }))
  const meu = { dia: 'pascoa+60', nome: 'Corpus Christi', uf: 'RJ', municipio: 'Niterói' }
  const { grupos, repetidosNaAgenda } = agendaDeFeriadosPorLugar(lugaresDosPostos(cidades, {}), 2027, [meu])
  // Easter 2027 is on 28 March, and 60 days later is 27 May. Keeping each match, not just the
  // first, would expose a holiday listed twice in a city.
  const emCadaUma = grupos.map(({ linhas }) =>
    linhas.flatMap(({ f, dia, situacao }) => (dia === '2027-05-27' ? [[f.nome, f.municipio, situacao]] : [])),
  )
  // The undefined city shows that the entry in force is not the company's own one for Niterói.
  expect(emCadaUma).toEqual(cidades.map(() => [['Corpus Christi', undefined, 'vale']]))
  expect(repetidosNaAgenda).toEqual([0])
})

// Name and date must agree for the Easter form: Corpus Christi on 2027-05-28 is 61 days after
// Easter and stays a fixed date, as does a city anniversary that happens to fall on the right day.
test.each([
  ['Corpus Christi', '2027-05-27', 'pascoa+60'],
  ['CORPUS-CHRISTI (feriado municipal)', '2026-06-04', 'pascoa+60'],
  ['Corpus Cristi', '2027-05-27', 'pascoa+60'],
  ['Segunda de Carnaval', '2027-02-08', 'pascoa-48'],
  ['Carnaval', '2027-02-09', 'pascoa-47'],
  ['Quarta-feira de Cinzas', '2027-02-10', 'pascoa-46'],
  ['Sexta-feira da Paixão', '2027-03-26', 'pascoa-2'],
  ['Aniversário da cidade', '2027-05-27', '05-27'],
  ['Corpus Christi', '2027-05-28', '05-28'],
])('"%s" em %s, que repete todo ano, guarda-se como %s', (nome, dia, guardado) =>
  expect(diaDeTodoAno(dia, nome)).toBe(guardado),
)

test('o Corpus Christi que a empresa escreveu num ano cai no dia certo do seguinte', () => {
  const campinas = { uf: 'SP', municipio: 'Campinas' }
  // Saved as "pascoa+60", it follows Easter of 2028 (16 April) to 15 June. A fixed "05-27" would
  // have repeated the day of 2027.
  const feriadosLocais = [{ dia: diaDeTodoAno('2027-05-27', 'Corpus Christi'), nome: 'Corpus Christi', ...campinas }]
  const em2028 = feriadosDoAno(2028, { local: campinas, feriadosLocais })
  expect(['2028-06-15', '2028-05-27'].map(dia => em2028.get(dia))).toEqual(['Corpus Christi', undefined])
})

test('o dia sem expediente que é feriado só de outro lugar diz em que cidades não vale', () => {
  const em = (uf: string, municipio: string) => ({ uf, municipio })
  const lugares = lugaresDosPostos([em('SP', 'Campinas'), em('SP', 'São Paulo'), em('RJ', 'Niterói')], {})
  // O aniversário de São Paulo, uma ponte qualquer e o dia de São Jorge.
  const feriadosExtras = ['2026-01-25', '2026-04-20', '2026-04-23']
  // Spreads the result into pairs of day and text, so that order is compared too.
  const avisos = (feriadosLocais: FeriadoDefinido[] = []) => [
    ...avisosDosDiasSemExpediente(lugares, { feriadosExtras, feriadosLocais }),
  ]
  const aviso = (onde: string) => `É feriado de outro lugar: para valer em ${onde}, inclua-o com a cidade.`
  expect(avisos()).toEqual([
    ['2026-01-25', aviso('Niterói e Campinas')],
    ['2026-04-23', aviso('Campinas e São Paulo')],
  ])
  // With a local holiday for Campinas, that city leaves the warning and São Paulo remains.
  expect(avisos([{ dia: '2026-04-23', nome: 'Folga', ...em('SP', 'Campinas') }])[1]).toEqual([
    '2026-04-23',
    aviso('São Paulo'),
  ])
})

test('a antecedência fora dos limites não vale', () => {
  const guardados = {
    avisoFerias: 200,
    avisoAso: '45',
    avisoExperiencia: null,
    avisoDecimo: 6.6,
    avisoPagamentoFerias: 1,
  }
  // The text "45" is read as a number and 6.6 rounds to 7; 200, null and 1 do not come out.
  expect(avisosDoDpForaDoPadrao(guardados).map(({ campo, dias }) => [campo, dias])).toEqual([
    ['avisoAso', 45],
    ['avisoDecimo', 7],
  ])
})

test('tirar a forma de declarar desliga a complementar, e escolher outra não a religa', () => {
  const quem = { por: 'rita', em: '2026-01-05T12:00:00Z' }
  // Uses the result of the first call as the input of the second, since it is the stored false
  // that must hold when a form is chosen again.
  const semForma = escolherComoDeclarar({ opcaoEsocial: 'retificar', ligada: true }, null, quem)
  expect([semForma.ligada, escolherComoDeclarar(semForma, 'pagamento', quem).ligada]).toEqual([false, false])
})

test('o rascunho guarda só o que difere, chave por chave', () => {
  const config = { ...PARAMETROS_DO_DP_PADRAO, noturno: { percentual: 25, horaReduzida: true } }
  // Both changes touch `noturno` and must join key by key, giving 30 and true.
  const feitas = comAsMudancas(
    { toleranciaAtrasoMin: 5, noturno: { percentual: 30 } },
    { noturno: { horaReduzida: true } },
  )
  // `horaReduzida` equals the stored value and drops out, as does the tolerance, which matches the
  // default. The percentage stays, since 30 differs from 25.
  expect(semOQueJaVale(feitas, config)).toEqual({ noturno: { percentual: 30 } })
  expect(comAsMudancas(config, { noturno: { percentual: 30 } }).noturno).toEqual({ percentual: 30, horaReduzida: true })
})

test('a passagem que sobe em janeiro não encarece o vale de dezembro', () => {
  const com = (valorCentavos: number) => ({
    ...PARAMETROS_DO_DP_PADRAO,
    tarifasVT: [{ id: 'o', nome: 'Ônibus', modo: 'onibus' as const, valorCentavos }],
  })
  expect(oQueValiaNosParametros(com(470), com(500))).toBe('R$ 4,70 (Ônibus)')
  // The new fare carries its past along: asked for 2026-12-31 it answers 470, and for 2027-01-31,
  // 500.
  const tarifasVT = comOPassadoDasTarifas(com(470), com(500), '2027-01-01')
  const em = (dia: string) => cargosNaData({ ...com(500), tarifasVT }, dia).tarifasVT![0]!.valorCentavos
  expect([em('2026-12-31'), em('2027-01-31')]).toEqual([470, 500])
  // Putting the fare back to 470 must also remove the past created by the rise, leaving the list
  // as it was at first.
  const desfeita = { ...com(470), tarifasVT: [{ ...tarifasVT[0]!, valorCentavos: 470 }] }
  expect(comOPassadoDasTarifas({ ...com(500), tarifasVT }, desfeita, '2027-01-01')).toEqual(com(470).tarifasVT)
})

test('o vale do perfil que sobe em janeiro não encarece o de dezembro; a correção vale em todos os meses', () => {
  const com = (vrValorDiaCentavos: number, resto = {}) => ({
    ...PARAMETROS_DO_DP_PADRAO,
    perfis: [{ id: 'p', nome: 'Vigilante', vrValorDiaCentavos, ...resto }],
  })
  expect(oQueValiaNosParametros(com(30_00), com(40_00))).toBe('VR R$ 30,00/dia (Vigilante)')
  // With the VR unchanged, a new name and a VA that had no value before give no earlier value to
  // report.
  expect(oQueValiaNosParametros(com(30_00), com(30_00, { nome: 'Guarda', vaValorCentavos: 100_00 }))).toBe('')
  const em = (valeDesde: string) => {
    const perfis = comOPassadoDosPerfis(com(30_00), com(40_00), valeDesde)
    return ['2026-12', '2027-01'].map(mes => perfisNaCompetencia(perfis, mes)[0]!.vrValorDiaCentavos)
  }
  expect(em('2027-01-01')).toEqual([30_00, 40_00])
  // As a correction, the new value also covers December, instead of keeping 30,00 there.
  expect(em(SEMPRE)).toEqual([40_00, 40_00])
  // Quem já abriu uma versão disse desde quando.
  const comVersao = com(40_00, { vigenteDe: '2027-01', anteriores: [{ ate: '2026-12', vrValorDiaCentavos: 30_00 }] })
  expect(oQueValiaNosParametros(com(30_00), comVersao)).toBe('')
})

// Stored are a = 1, b = 2 and a mark on `a`. A typed value that differs removes the mark, and so
// does a request that omits it. A false mark is different from an absent one: it leaves the stored
// mark alone. Erasing `b` does not count as typing, so its new mark can enter in the same request.
test.each([
  ['nada mudou', { a: 1, seguirLei: { a: true } }, {}],
  ['o valor digitado tira a marca', { a: 2, seguirLei: { a: true } }, { a: 2, seguirLei: { a: apagarCampo() } }],
  ['a marca que o pedido não traz cai', { b: 2 }, { seguirLei: { a: apagarCampo() } }],
  [
    'a marca nova entra, e a falsa não muda nada',
    { b: apagarCampo(), seguirLei: { a: false, b: true } },
    { b: apagarCampo(), seguirLei: { b: true } },
  ],
])('seguir a lei: %s', (_, pedido, gravado) =>
  expect(alteracoesComSeguirLei({ a: 1, b: 2, seguirLei: { a: true } }, pedido)).toEqual(gravado),
)
