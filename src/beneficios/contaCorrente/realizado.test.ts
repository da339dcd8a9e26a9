/*
 * Checks what realizadoDoMes gives for transport and meals once the month is over. The cases turn
 * on things that change around the month: post, company, fare, salary, working hours. Most use a
 * 12x36 roster counted from the first of the month, which gives 15 shifts in June and 16 in
 * January. The expected amounts are written as shifts times daily value, in centavos, so each one
 * shows which price applied to which days.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { postoDeCadaDia } from '@/escalas/jornada/postoDeCadaDia'
import type { Posto } from '@/escalas/tipos'
import { realizadoDoMes } from './realizado'
import { politica } from './servidor/paraTestes'

// Ana has her own route at 5,00 a trip and another at 9,00 kept for covering doca, which is now
// her post. Two trips a day must come to 10,00, and not 18,00.
test('a rota guardada para cobrir um posto não vale para quem passou a ser dele', () => {
  const trechos = (tarifaCentavos: number) => [
    { id: 't', descricao: '483', modo: 'onibus' as const, tarifaId: null, tarifaCentavos, viagensDia: 2 },
  ]
  const rotasPorPosto = [{ postoId: 'doca', trechos: trechos(900), resumo: null, em: null }]
  const func = {
    id: 'ana',
    nome: 'Ana',
    empresaId: 'e',
    status: 'Ativo',
    admissao: '2026-01-01',
    usaVT: true,
    valeTransporte: { trechos: trechos(500), rotasPorPosto },
  } as unknown as Funcionario
  const doca = { id: 'doca', nome: 'Doca' } as Posto
  const base = { config: PARAMETROS_DO_DP_PADRAO, baseLegal: fonteDaBase(), postosById: new Map([['doca', doca]]) }
  const escala = { postoId: 'doca', status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-06-01' }
  const lugar = { competencia: '2026-06', posto: doca, escala, hoje: '2026-07-10' }
  // With no order for the month, the route has to come from her own record.
  const { vt } = realizadoDoMes(base, {
    func,
    lugar: lugar as never,
    semPonto: false,
    vtDoPedido: null,
    postoDoDia: new Map(),
    turnosAbertos: new Set<never>(),
  })
  // Currency formatting may put a no-break space after the symbol, so all whitespace is evened out
  // before comparing.
  expect(vt.frases.join().replace(/\s/g, ' ')).toContain('× R$ 10,00')
})

/**
 * The 12x36 roster from 1 June falls on odd days, so ten shifts lie within these twenty days and
 * five after them, from the 21st to the 29th.
 */
const ateODia20 = Array.from({ length: 20 }, (_, i) => `2026-06-${String(i + 1).padStart(2, '0')}`)
const rotaDe = (tarifaCentavos: number, tarifaId: string | null = null) => [
  { id: 't', descricao: 'Ônibus', modo: 'onibus' as const, tarifaId, tarifaCentavos, viagensDia: 2 },
]

// Each row gives the post the order was made for, the route bought, the route on record before the
// change and the resulting cost per day at the old post. Two trips at 6,10 make 12,20 in the first
// two rows. In the third, the old route depends on a fare of another card system, so the bought
// route applies, at 2 × 5,00.
test.each([
  ['a rota que se comprou antes da mudança', 'antigo', rotaDe(610), rotaDe(550), 12_20],
  ['a rota de então, se o pedido só se fez depois', 'novo', rotaDe(500), rotaDe(610), 12_20],
  ['a do pedido, se a de então se pagava noutro cartão', 'novo', rotaDe(500), rotaDe(610, 'barca'), 10_00],
])('quem mudou de posto no meio do mês foi ao de antes por %s', (_, postoId, comprada, deEntao, passagem) => {
  const valeTransporte = (trechos: typeof comprada) => ({ trechos, cartoes: [{ id: 'c', operadora: 'jae' }] })
  // The current route costs 5,00 a trip; the earlier one, deEntao, is on record up to the end of
  // May.
  const func = {
    id: 'ana',
    status: 'Ativo',
    admissao: '2026-01-01',
    usaVT: true,
    valeTransporte: valeTransporte(rotaDe(500)),
    anteriores: [{ campo: 'valeTransporte.trechos', ate: '2026-05-31', valor: deEntao }],
  }
  const escala = { status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-06-01' }
  // This fare belongs to riocard, while the person's only card is a jae one, which is what rules
  // the old route out in the third row.
  const barca = { id: 'barca', nome: 'Barca', modo: 'barca' as const, valorCentavos: 610, sistema: 'riocard' }
  const { vt } = realizadoDoMes(
    {
      config: { ...PARAMETROS_DO_DP_PADRAO, tarifasVT: [barca] },
      baseLegal: fonteDaBase(),
      postosById: new Map(),
    },
    {
      func: func as unknown as Funcionario,
      lugar: { competencia: '2026-06', posto: { id: 'novo' }, escala, hoje: '2026-07-10' } as never,
      semPonto: false,
      vtDoPedido: {
        postoId,
        ficha: { valeTransporte: valeTransporte(comprada) } as never,
        tabela: [],
        integracoes: [],
      },
      postoDoDia: new Map(ateODia20.map(dia => [dia, 'antigo'])),
      postoDeAntes: 'antigo',
      turnosAbertos: new Set<never>(),
    },
  )
  // In the first row this means 10 × 12,20 = 122,00 at the old post and 5 × 10,00 = 50,00 at the
  // new one.
  expect(vt.porCartao.get('jae')?.porPosto).toEqual({ antigo: 10 * passagem, novo: 5 * 10_00 })
  // Only the row that falls back on the bought route must say that the value is an estimate.
  expect(vt.frases.join().includes('estimada')).toBe(passagem === 10_00)
})

// The transfer happens after 20 June, so ten shifts belong to matriz at 40,00 and five to filial
// at 30,00. Paid by shift, that is 400,00 + 150,00 = 550,00. If matriz paid by month there is no
// daily value to apply to those ten, and all fifteen go at 30,00, giving 450,00.
test.each([
  ['cada dia pelo acordo da empresa de então', 'plantao', 'RJ', 10 * 40_00 + 5 * 30_00],
  ['o de então também noutro estado, onde a de agora não tem acordo', 'plantao', 'SP', 10 * 40_00 + 5 * 30_00],
  ['todos pelo da última, se a de antes pagava por mês', 'mes', 'RJ', 15 * 30_00],
  ['todos pelo da última, se a de antes pagava por mês noutro estado', 'mes', 'SP', 15 * 30_00],
] as const)('quem mudou de empresa no meio do mês recebe %s', (_, unidade, ufDeAntes, centavos) => {
  // The state doubles as the post's id, which lets postoDoDia point to a post by its state.
  const posto = (uf: string) => ({ id: uf, uf, municipio: 'Centro' }) as Posto
  const acordo = (empresaId: string, valorCentavos: number, paga: string, uf = 'RJ') => ({
    id: empresaId,
    nome: empresaId,
    categoria: 'vigilancia',
    uf,
    municipios: [],
    vigenteDe: '2020-01-01',
    vigenteAte: null,
    situacao: 'ativa',
    instrumento: 'ACT',
    empresaIds: [empresaId],
    alimentacao: [{ id: 'r', tipo: 'VR', nome: 'Tíquete', valorCentavos, unidade: paga, clausula: 'cl. 1' }],
  })
  // Only the former company's agreement changes state. In the SP rows the current company has no
  // agreement there, and the result must stay the same.
  const politicasBeneficio = [acordo('matriz', 40_00, unidade, ufDeAntes), acordo('filial', 30_00, 'plantao')] as never
  const { vr } = realizadoDoMes(
    {
      config: { ...PARAMETROS_DO_DP_PADRAO, politicasBeneficio },
      baseLegal: fonteDaBase(),
      postosById: new Map([['SP', posto('SP')]]),
    },
    {
      func: {
        id: 'ana',
        status: 'Ativo',
        admissao: '2026-01-01',
        cargo: 'Vigilante',
        empresaId: 'filial',
        empresasAnteriores: [{ transferenciaId: 't', empresaId: 'matriz', ultimoDia: '2026-06-20', ate: '2026-05' }],
      } as Funcionario,
      lugar: {
        competencia: '2026-06',
        posto: posto('RJ'),
        escala: { status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-06-01' },
        hoje: '2026-07-10',
      } as never,
      semPonto: false,
      frequencia: [],
      vtDoPedido: null,
      postoDoDia: new Map(ateODia20.map(dia => [dia, ufDeAntes])),
      turnosAbertos: new Set<never>(),
    },
  )
  expect(vr.centavos).toBe(centavos)
})

/**
 * Spread over a post, this blanks its location, so no agreement can be matched by place.
 */
const NADA_DIZ = { uf: '', municipio: '' }
/**
 * By default these agreements pay nothing at a post that serves the meal itself; regra can add to
 * that or override it.
 */
const acordoDe = (uf: string, valorCentavos: number, resto: object = {}, regra: object = {}) =>
  politica(uf, valorCentavos, { uf, ...resto }, { refeitorioDoTomador: 'dispensa', ...regra })
const POR_MES = { unidade: 'mes' }
/**
 * Six hours at least, against the five hours worked on each of the three days away.
 */
const LONGOS = { jornadaMinimaMin: 360 }
/**
 * Both pay 40,00, so in the cases on short shifts only the minimum hours can change the result.
 */
const [EM_CASA, EM_SP] = [acordoDe('RJ', 40_00), acordoDe('SP', 40_00)]

const CASA = { id: 'casa', uf: 'RJ', municipio: 'Centro' } as Posto

/** A refeição de quinze plantões: três deles, de cinco horas, noutro posto. */
function comTresNoutroPosto(politicasBeneficio: object[], outroPosto: object, lugar: object = {}) {
  // outroPosto is spread last so that a case can blank the location or add a canteen.
  const outro = { id: 'outro', uf: 'SP', municipio: 'Centro', ...outroPosto } as Posto
  // All three are odd days and so are shifts of the roster: they replace home days, and the total
  // stays at fifteen.
  const nele = ['2026-06-09', '2026-06-11', '2026-06-13']
  // The profile's 25,00 is what a home shift is worth when no agreement covers the home post.
  const perfis = [{ id: 'p', nome: 'P', vrValorDiaCentavos: 25_00 }]
  return realizadoDoMes(
    {
      config: { ...PARAMETROS_DO_DP_PADRAO, perfis, politicasBeneficio: politicasBeneficio as never },
      baseLegal: fonteDaBase(),
      postosById: new Map([CASA, outro].map(posto => [posto.id, posto])),
    },
    {
      func: {
        ...{ id: 'ana', status: 'Ativo', admissao: '2026-01-01', cargo: 'Vigilante' },
        perfilBeneficioId: 'p',
      } as Funcionario,
      lugar: {
        competencia: '2026-06',
        posto: CASA,
        escala: { status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-06-01' },
        hoje: '2026-07-10',
        ...lugar,
      } as never,
      semPonto: false,
      frequencia: nele.map(data => ({ data, status: 'presente', trabalhadoMin: 300 })),
      vtDoPedido: null,
      postoDoDia: new Map(nele.map(dia => [dia, 'outro'])),
      turnosAbertos: new Set<never>(),
    },
  ).vr
}

// Twelve shifts are at home and three away. At 40,00 each, all fifteen make 600,00 and the twelve
// alone 480,00, so 600,00 means the days away were worth the same as at home and 480,00 that they
// were worth nothing. With 20,00 paid away the sum is 480,00 + 60,00 = 540,00. In the row where
// home pays by month, 600,00 is the monthly amount itself, with nothing added for the days away.
test.each<[string, acordos: object[], outroPosto: object, centavos: number]>([
  ['o valor do acordo de lá', [EM_CASA, acordoDe('SP', 20_00)], {}, 12 * 40_00 + 3 * 20_00],
  ['como em casa, se o posto não diz a cidade', [EM_CASA, acordoDe('SP', 20_00)], NADA_DIZ, 600_00],
  ['como em casa, se lá se paga por mês', [EM_CASA, acordoDe('SP', 500_00, {}, POR_MES)], {}, 600_00],
  [
    'como em casa, se o acordo de lá acabou',
    [EM_CASA, acordoDe('SP', 20_00, { vigenteAte: '2026-05-31' })],
    {},
    600_00,
  ],
  ['só o do mês, se em casa se paga por mês', [acordoDe('RJ', 600_00, {}, POR_MES), acordoDe('SP', 30_00)], {}, 600_00],
  ['nada, se o posto serve a refeição', [EM_CASA, acordoDe('SP', 20_00)], { refeitorioDoTomador: true }, 480_00],
  ['nada, se a serve e não diz a cidade', [EM_CASA], { ...NADA_DIZ, refeitorioDoTomador: true }, 480_00],
  ['o valor do acordo de lá, sem nenhum em casa', [acordoDe('SP', 20_00)], {}, 12 * 25_00 + 3 * 20_00],
  ['nada, se só o acordo de lá não paga plantões curtos', [EM_CASA, acordoDe('SP', 40_00, {}, LONGOS)], {}, 480_00],
  ['o de lá, se só o de casa não paga plantões curtos', [acordoDe('RJ', 40_00, {}, LONGOS), EM_SP], {}, 600_00],
])('o dia trabalhado noutro posto vale %s', (_, politicasBeneficio, outroPosto, centavos) => {
  const vr = comTresNoutroPosto(politicasBeneficio, outroPosto)
  expect(vr.centavos).toBe(centavos)
  // The split by post must account for the whole amount, including days that are valued as at
  // home.
  expect(Object.values(vr.porPosto).reduce((soma, valor) => soma + valor, 0)).toBe(centavos)
})

test('quem está em dois postos ao mesmo tempo tem a refeição do seu, bata primeiro em qual bater', () => {
  // Builds the lookup of the post for each day for someone whose own post is casa and who is asked
  // for by two posts at once.
  const doisPostos = postoDeCadaDia({
    calendarios: calendariosDosPostos([CASA], null),
    postos: new Map([['casa', CASA]]),
    postoId: 'casa',
    postoNoDia: null,
    // The other post is listed first, so casa can win only by being the person's own and not by
    // its position.
    postosQuePedem: () => ['outro', 'casa'],
  })
  // If the other post won on those three days, the result would be 540,00.
  expect(comTresNoutroPosto([EM_CASA, acordoDe('SP', 20_00)], {}, { postoEm: doisPostos }).centavos).toBe(600_00)
})

// The order was priced at 4,70 a trip and the fare table now says 5,00. The new price must apply
// even though the stretch itself still carries 4,70.
test('a passagem que subiu depois da compra vale o que custou no mês', () => {
  const tarifa = (valorCentavos: number) => ({ id: 'o', nome: 'Ônibus', modo: 'onibus' as const, valorCentavos })
  const trecho = {
    id: 't',
    descricao: '483',
    modo: 'onibus' as const,
    tarifaId: 'o',
    tarifaCentavos: 470,
    viagensDia: 2,
  }
  const valeTransporte = { trechos: [trecho], cartoes: [{ id: 'c', operadora: 'jae' }] }
  const func = { id: 'ana', status: 'Ativo', admissao: '2026-01-01', usaVT: true } as Funcionario
  const escala = { status: 'Ativo', tipoJornada: '12x36', diaBase: '2027-01-01' }
  // This is the current table; the one kept in the order below holds the old fare.
  const config = { ...PARAMETROS_DO_DP_PADRAO, tarifasVT: [tarifa(500)] }
  const { vt } = realizadoDoMes(
    { config, baseLegal: fonteDaBase(), postosById: new Map() },
    {
      func,
      lugar: { competencia: '2027-01', posto: null, escala, hoje: '2027-02-10' } as never,
      semPonto: false,
      vtDoPedido: { postoId: null, ficha: { valeTransporte } as never, tabela: [tarifa(470)], integracoes: [] },
      postoDoDia: new Map(),
      turnosAbertos: new Set<never>(),
    },
  )
  // Sixteen odd days in January at 2 × 5,00 make 160,00; the fare of the purchase would give
  // 150,40.
  expect(vt.porCartao.get('jae')).toMatchObject({ dias: 16, centavos: 16 * 10_00 })
})

// Each way takes two rides of 6,00 that an integrated ticket caps at tetoCentavos. In the first
// row the cap stays at 8,55 and the salary is what changed; in the second the salary stays and the
// cap rose from 8,55 to 9,00.
test.each([
  ['o aumento lançado depois do mês não tira dele o bilhete único', 3300_00, 855],
  ['a viagem integrada que subiu depois da compra vale o que custou no mês', 3000_00, 900],
])('%s', (_, salarioCentavos, tetoCentavos) => {
  const onibus = (id: string) => ({ id, nome: id, modo: 'onibus' as const })
  const tabela = ['o', 't'].map(id => ({ ...onibus(id), valorCentavos: 600, sistema: 'riocard' }))
  const trechos = ['o', 't'].map(id => ({
    ...onibus(id),
    descricao: id,
    tarifaId: id,
    tarifaCentavos: 0,
    viagensDia: 2,
  }))
  const integracao = { id: 'b', nome: 'BU', programa: 'bui' as const, tarifaIds: ['o', 't'], conducoes: 2 }
  const escala = { status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-06-01' }
  // The raise applies from May but was entered on 5 July, after the month assessed. In the first
  // row June must therefore still go by the earlier 3.000,00; in the second, both salaries are
  // equal.
  const func = {
    id: 'ana',
    status: 'Ativo',
    admissao: '2026-01-01',
    usaVT: true,
    salarioCentavos,
    vigenciasContratuais: [
      { aPartirDe: '2026-05-01', muda: { salarioCentavos }, antes: { salarioCentavos: 3000_00 }, em: '2026-07-05' },
    ],
  } as unknown as Funcionario
  // The cap in force now comes from here, while the order below keeps the 8,55 of the purchase.
  const config = { ...PARAMETROS_DO_DP_PADRAO, tarifasVT: tabela, integracoesVT: [{ ...integracao, tetoCentavos }] }
  const { vt } = realizadoDoMes(
    { config, baseLegal: fonteDaBase(), postosById: new Map() },
    {
      func,
      lugar: { competencia: '2026-06', posto: null, escala, hoje: '2026-07-10' } as never,
      semPonto: false,
      vtDoPedido: {
        postoId: null,
        ficha: {
          valeTransporte: { trechos, cartoes: [{ id: 'c', operadora: 'riocard', bui: true }] },
          salarioCentavos: 3000_00,
        } as never,
        tabela,
        integracoes: [{ ...integracao, tetoCentavos: 855 }],
      },
      postoDoDia: new Map(),
      turnosAbertos: new Set<never>(),
    },
  )
  // Fifteen days with two capped ways each: 15 × 2 × 8,55 = 256,50 in the first row and 270,00 in
  // the second. Uncapped, each way would add up to 12,00.
  expect(vt.porCartao.get('riocard')).toMatchObject({ dias: 15, centavos: 15 * 2 * tetoCentavos })
})

// The profile demands six hours. Up to 19 June the person works 8 hours a day and afterwards only
// 4, so each day has to be held against the hours in force on it. Judged by the current shift
// alone, the long days would lose their vouchers too.
test('quem passa a um turno curto no meio do mês não perde os vales dos dias compridos', () => {
  const perfil = { id: 'p', nome: 'P', vrValorDiaCentavos: 30_00, regras: { jornadaMinimaMin: 360 } }
  // The index starts at zero, so dia(0) is the 1st.
  const dia = (i: number) => `2026-06-${String(i + 1).padStart(2, '0')}`
  const { vr } = realizadoDoMes(
    {
      config: { ...PARAMETROS_DO_DP_PADRAO, politicasBeneficio: [], perfis: [perfil] },
      baseLegal: fonteDaBase(),
      postosById: new Map(),
    },
    {
      func: { id: 'ana', status: 'Ativo', admissao: '2026-01-01', perfilBeneficioId: 'p' } as Funcionario,
      lugar: {
        competencia: '2026-06',
        posto: null,
        escala: {
          status: 'Ativo',
          tipoJornada: '5x2',
          horaEntrada: '08:00',
          horaSaida: '12:00',
          jornadasAnteriores: [{ ate: '2026-06-19', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }],
        },
        hoje: '2026-07-10',
      } as never,
      semPonto: false,
      frequencia: Array.from({ length: 30 }, (_, i) => ({
        data: dia(i),
        status: 'presente',
        trabalhadoMin: dia(i) <= '2026-06-19' ? 480 : 240,
      })),
      vtDoPedido: null,
      postoDoDia: new Map(),
      turnosAbertos: new Set<never>(),
    },
  )
  // From 1 to 19 June there are three full weeks from Monday to Friday, hence 15. Attendance marks
  // all thirty days as present, so the weekends must be left out by the 5x2 roster and the later
  // weekdays by their four hours.
  expect(vr.vales).toBe(15)
})
