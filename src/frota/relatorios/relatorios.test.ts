/*
 * Pins down how odometer readings become km for a period, for a person and for a vehicle's sheet,
 * and how the purpose of a use is put into words. Most tests share VIRADA, a sequence whose fourth
 * event leaves in May and returns in June, to show that no km is lost or counted twice at the
 * month's edge. The helpers build records through the real readers, so normalisation is exercised
 * too. Each takes extra data that is spread last and overrides the defaults.
 */
import { describe, expect, it, test } from 'vitest'
import { lerAbastecimento } from '../abastecer/abastecimento'
import { normalizarManutencao } from '../consertar/manutencao'
import { naSuaConta } from '../regras/frota'
import { lerVistoria } from '../regras/vistoria'
import type { Vistoria } from '../tipos'
import { fichaDoVeiculo } from './fichaDoVeiculo'
import { finalidadesDosUsos, textoDaFinalidade } from './finalidades'
import { kmRodadoNoPeriodo } from './kmRodado'
import { avariasEmTexto } from './papelDaFicha'
import { trechosDeUso, usoPorPessoa } from './usoPorPessoa'

/** Em horas de São Paulo. */
const vistoria = (
  id: string,
  tipo: string,
  em: string,
  km: number | null,
  quem = 'Ana',
  dados: object = {},
): Vistoria =>
  lerVistoria(
    {
      tipo,
      km,
      veiculoId: 'c',
      placa: 'ABC1D23',
      em: `2026-${em}:00-03:00`,
      motoristaUid: quem.toLowerCase(),
      motoristaNome: quem,
      ...dados,
    },
    id,
  )
/**
 * The defaults give 12000 / 20 = 600 centavos a litre, the price the estimate below relies on.
 */
const abastecimento = (id: string, em: string, km: number | null, dados: object = {}) =>
  lerAbastecimento(
    {
      veiculoId: 'c',
      placa: 'ABC1D23',
      em: `2026-${em}:00-03:00`,
      km,
      litros: 20,
      valorCentavos: 120_00,
      tanqueCheio: true,
      motoristaUid: 'ana',
      motoristaNome: 'Ana',
      ...dados,
    },
    id,
  )

/**
 * Days are counted in São Paulo time. The withdrawal at 23:00 on 31 May is already 1 June in UTC,
 * so comparing raw UTC dates would move it to the wrong month.
 */
const MAIO = { de: '2026-05-01', ate: '2026-05-31' }
const JUNHO = { de: '2026-06-01', ate: '2026-06-30' }

// Sai na noite do último dia de maio e volta já em junho.
const VIRADA = [
  vistoria('d0', 'Devolução', '04-29T18:00', 1000),
  vistoria('r1', 'Retirada', '05-10T08:00', 1030),
  vistoria('d1', 'Devolução', '05-10T18:00', 1100),
  vistoria('r2', 'Retirada', '05-31T23:00', 1100, 'Bia'),
  vistoria('d2', 'Devolução', '06-01T02:00', 1160, 'Bia'),
  vistoria('m3', 'Mensal', '06-20T08:00', 1170, 'Caio'),
]

describe('km do período', () => {
  it('contam-se da última leitura antes dele, e cada km uma vez só', () => {
    // The count starts from April's last reading: 1100 - 1000 = 100. Starting at May's first
    // reading, 1030, would lose 30 km.
    expect(kmRodadoNoPeriodo(MAIO, VIRADA, [])).toBe(100)
    // June starts where May stopped, at 1100, and ends at 1170. The two months add up to the 170
    // km between the first and last readings.
    expect(kmRodadoNoPeriodo(JUNHO, VIRADA, [])).toBe(70)
    // Without a reading in July the answer is null, as nobody knows whether the car moved.
    expect(kmRodadoNoPeriodo({ de: '2026-07-01', ate: '2026-07-31' }, VIRADA, [])).toBeNull()
  })

  it('o abastecimento conta onde cabe, a recusada nunca, e o painel novo recomeça', () => {
    const recusada = vistoria('x', 'Devolução', '05-20T08:00', 90_000, 'Ana', { status: 'Reprovada' })
    // The first fill reads 10 600 between inspections at 1030 and 1100, so it does not fit and is
    // ignored; the second agrees with its neighbours and changes nothing.
    const feitos = [abastecimento('a', '05-10T12:00', 10_600), abastecimento('b', '05-20T12:00', 1_100)]
    expect(kmRodadoNoPeriodo(MAIO, [...VIRADA, recusada], feitos)).toBe(100)
    // A plausible fill after the last inspection extends the count: 1200 - 1100 = 100. The next
    // case jumps to 12 000 and is discarded, leaving 70.
    expect(kmRodadoNoPeriodo(JUNHO, VIRADA, [abastecimento('c', '06-25T12:00', 1200)])).toBe(100)
    expect(kmRodadoNoPeriodo(JUNHO, VIRADA, [abastecimento('c', '06-25T12:00', 12_000)])).toBe(70)
    // A reading of 5 after 1170 means the count restarts from there. It adds nothing and, above
    // all, does not subtract.
    expect(kmRodadoNoPeriodo(JUNHO, [...VIRADA, vistoria('n', 'Retirada', '06-25T08:00', 5)], [])).toBe(70)
  })
})

describe('quem andou com o carro', () => {
  it('é quem o retirou; entre uma devolução e a retirada seguinte, ninguém', () => {
    const trechos = trechosDeUso([
      ...VIRADA,
      vistoria('d4', 'Devolução', '06-22T08:00', 1200, 'Davi'),
      vistoria('x', 'Retirada', '06-23T08:00', 5000, 'Ana', { status: 'Reprovada' }),
    ])
    // The readings split as 1000-1030 nobody, 1030-1100 Ana, 1100-1160 Bia, 1160-1170 nobody and
    // 1170-1200 Davi, who returned the car without a withdrawal. Between d1 and r2 the odometer
    // stands still, so no stretch appears, and the rejected 5000 leaves no trace.
    expect(trechos.map(({ km, nome, origem }) => [km, nome, origem])).toEqual([
      [30, 'Sem dono', 'sem-dono'],
      [70, 'Ana', 'retirada'],
      [60, 'Bia', 'retirada'],
      [10, 'Sem dono', 'sem-dono'],
      [30, 'Davi', 'devolucao-sem-retirada'],
    ])
  })

  it('quem também saiu pelo telefone do posto é uma pessoa só', () => {
    // These fields replace the default uid, so the record belongs to the gate's account and only
    // funcionarioId ties it to Ana.
    const pelaPortaria = { motoristaUid: 'portaria', funcionarioId: 'f1' }
    const vistorias = [
      ...VIRADA.slice(0, 3),
      vistoria('r3', 'Retirada', '05-20T08:00', 1100, 'Ana', pelaPortaria),
      vistoria('d3', 'Devolução', '05-20T18:00', 1150, 'Ana', pelaPortaria),
    ]
    // The accounts are applied to the inspections before usage is added up; merging depends on
    // that step, not on usoPorPessoa.
    const kmDe = (contas: Parameters<typeof naSuaConta>[0]) =>
      usoPorPessoa({
        ...MAIO,
        vistorias: vistorias.map(naSuaConta(contas)),
        abastecimentos: [],
        veiculos: [],
      }).pessoas.map(({ uid, km }) => [uid, km])
    // With the link known, 70 km and 50 km become one person's 120. Without it, the second use is
    // kept under the employee id instead of being credited to the gate.
    expect(kmDe([{ id: 'ana', funcionarioId: 'f1' }, { id: 'bia' }])).toEqual([['ana', 120]])
    expect(kmDe([])).toEqual([
      ['ana', 70],
      ['f1', 50],
    ])
  })

  it('estima os litros pelo consumo do carro, e os km por pessoa fecham com os do carro', () => {
    const carro = { id: 'c', combustivelPadrao: null, kmPorLitroPrevisto: () => 10 }
    // A single full tank gives no interval to measure, so the estimate has to fall back on the
    // expected 10 km/L, though the fill still supplies the price.
    const pedido = {
      vistorias: VIRADA,
      abastecimentos: [abastecimento('a', '05-10T12:00', 1050, { pagamento: 'proprio' })],
    }
    const maio = usoPorPessoa({ ...MAIO, ...pedido, veiculos: [carro] })
    // Ana's 70 km / 10 = 7 L, and 7 × 600 = 4200 centavos. toMatchObject requires arrays of equal
    // length, so this also proves that Bia is absent: her stretch closes in June and counts there.
    expect(maio).toMatchObject({
      pessoas: [
        {
          uid: 'ana',
          km: 70,
          litrosEstimados: 7,
          custoEstimadoCentavos: 42_00,
          kmSemBase: 0,
          reembolsos: 1,
          bases: [{ base: 'previsto', precoCentavosPorLitro: 600 }],
        },
      ],
      kmSemDono: 30,
      alertas: [{ tipo: 'km-sem-dono', peso: 'atencao' }],
    })
    // With no vehicle there is no consumption figure, so all 60 km are reported as lacking a basis
    // and the litres are null, not 0.
    const semBase = usoPorPessoa({ ...JUNHO, ...pedido, veiculos: [] })
    expect(semBase.pessoas).toMatchObject([{ uid: 'bia', km: 60, kmSemBase: 60, litrosEstimados: null }])
    // Bia's 60 plus 10 without an owner equal the car's 70, so attribution neither creates nor
    // drops distance.
    expect(semBase.kmSemDono + 60).toBe(kmRodadoNoPeriodo(JUNHO, VIRADA, []))
  })
})

describe('ficha do carro', () => {
  const AMASSADO = { partes: { capo: { situacao: 'avaria', avarias: ['amassado'] } } }
  // The rejected inspection m5 says the bonnet is fine one day after m4 reported a dent; it must
  // not erase the damage. Maintenance ids come from the position in the list, which is how m0 to
  // m2 are named below.
  const montar = (periodo: typeof MAIO, manutencoes: object[] = []) =>
    fichaDoVeiculo({
      veiculoId: 'c',
      ...periodo,
      retiradasAbertas: [],
      vistorias: [
        ...VIRADA,
        vistoria('m4', 'Mensal', '05-20T08:00', 1100, 'Caio', AMASSADO),
        vistoria('m5', 'Mensal', '05-21T08:00', 1100, 'Caio', {
          status: 'Reprovada',
          partes: { capo: { situacao: 'ok' } },
        }),
      ],
      abastecimentos: [abastecimento('a', '05-10T12:00', 1050), abastecimento('b', '06-10T12:00', 1165)],
      manutencoes: manutencoes.map((dados, i) => normalizarManutencao({ veiculoId: 'c', ...dados }, `m${i}`)),
    })

  it('o uso é do mês em que o carro saiu', () => {
    const resumo = (ficha: ReturnType<typeof montar>) =>
      ficha.usos.map(({ id, estado, kmRodado }) => [id, estado, kmRodado])
    // Newest first. Bia's use belongs wholly to May, with all its 60 km, although the return is in
    // June.
    expect(resumo(montar(MAIO))).toEqual([
      ['r2', 'aguardando-baixa', 60],
      ['r1', 'aguardando-baixa', 70],
    ])
    // In June the same return stands alone under its own id with null km, so the 60 km are not
    // shown in both months.
    expect(resumo(montar(JUNHO))).toEqual([['d2', 'aguardando-baixa', null]])
  })

  it('o que não se sabe não se diz que é nada', () => {
    // Os km da Bia são de maio, e de abril nenhuma vistoria diz como estava o carro.
    expect(montar(JUNHO).motoristas).toMatchObject([{ nome: 'Bia', usos: 1, km: null }])
    expect(montar(MAIO).motoristas.map(({ km }) => km)).toEqual([70, 60])
    const ABRIL = { de: '2026-04-01', ate: '2026-04-30' }
    expect([ABRIL, MAIO].map(periodo => avariasEmTexto(montar(periodo)))).toEqual([
      'Nenhuma vistoria conferiu as partes do carro até 30/04/2026.',
      'Avarias na última vistoria (20/05/2026): Capô: amassado',
    ])
  })

  it('a manutenção baixada no período entra no custo por km, e a que ninguém custeou só se conta', () => {
    // Opened in April and finished in May: the finishing date decides, so its cost falls in May.
    const concluida = { status: 'concluida', abertaEm: '2026-04-20T12:00:00Z', concluidaEm: '2026-05-02T12:00:00Z' }
    const ficha = montar(MAIO, [
      { ...concluida, custoCentavos: 80_00 },
      concluida,
      { status: 'aviso', abertaEm: '2026-05-03T12:00:00Z' },
    ])
    // Over 100 km, 12000 centavos of fuel give 120 per km and 8000 of maintenance give 80, 200 in
    // total. The finished job without a cost is counted apart, and the mere report adds no cost
    // but remains open.
    expect(ficha).toMatchObject({
      kmRodado: 100,
      custo: {
        combustivelCentavos: 120_00,
        manutencaoCentavos: 80_00,
        manutencaoSemCusto: 1,
        porKm: { totalCentavos: 200, combustivelCentavos: 120, manutencaoCentavos: 80 },
      },
      defeitosAbertos: [{ id: 'm2' }],
      avariasAbertas: [{ parte: 'capo' }],
      avariasDaVistoria: { id: 'm4' },
    })
    // The timeline runs from newest to oldest. A finished job enters as its id plus "#fim", while
    // its April opening is outside the period; the monthly inspection m4 is not listed.
    expect(ficha.linhaDoTempo.map(({ id }) => id)).toEqual(['r2', 'd1', 'a', 'r1', 'm2', 'm0#fim', 'm1#fim'])
  })

  it('sem leitura no período não há custo por km', () => {
    const { kmRodado, custo } = montar({ de: '2026-07-01', ate: '2026-07-31' })
    // Leaving porKm out altogether avoids a division by an unknown distance.
    expect([kmRodado, custo.porKm]).toEqual([null, undefined])
  })
})

test('para que serviu cada uso', () => {
  const usos = montarUsosCom([
    { tipo: 'escolta', codigo: 'ESC-7', clienteId: 'k1' },
    { tipo: 'posto', postoId: 'p1', postoNome: '' },
    { tipo: 'setor', texto: 'Compras' },
  ])
  // Both routes hang on the second use, r1, and replace its own purpose in the text. In Norte, p1
  // has no arrival, yet Sul does reach it.
  const ditas = finalidadesDosUsos(usos, {
    rotas: [
      { retiradaId: 'r1', rotaNome: 'Norte', visitas: [{ postoId: 'p2', chegadaEm: 'x' }, { postoId: 'p1' }] },
      { retiradaId: 'r1', rotaNome: 'Sul', visitas: [{ postoId: 'p1', chegadaEm: 'x' }] },
    ],
    postos: new Map([
      ['p1', { nome: 'Torre', clienteId: 'k1' }],
      ['p2', { nome: 'Doca', clienteId: 'k2' }],
    ]),
    nomeDoCliente: id => (id === 'k1' ? 'Alfa' : undefined),
  })
  // The client of p2 has no known name, so the generic word "Cliente" takes its place instead of
  // being dropped.
  expect([...ditas.values()].map(textoDaFinalidade)).toEqual([
    'Escolta ESC-7 · Cliente: Alfa',
    'Rotas: Norte, Sul · Clientes: Alfa, Cliente',
    'Setor: Compras',
  ])
  // Torre is listed once, though the purpose and both routes point to it.
  expect(ditas.get('r1')?.postos).toEqual(['Torre', 'Doca'])
})

/**
 * Being a const declared after the test that uses it, this works because test bodies run once the
 * module has loaded; calling it directly in a describe body above would fail.
 */
const montarUsosCom = (finalidades: object[]) =>
  finalidades.map((finalidade, i) => {
    // Ids follow the position, r0, r1 and so on, and the routes in the test refer to them through
    // retiradaId.
    const retirada = vistoria(`r${i}`, 'Retirada', '06-01T08:00', 1, 'Ana', { finalidade })
    return {
      id: retirada.id,
      veiculoId: 'c',
      placa: '',
      modelo: '',
      retirada,
      devolucao: null,
      ultimoEm: retirada.em,
      retiradaForaDaLista: false,
      estado: 'em-uso' as const,
      minutos: null,
      kmRodado: null,
    }
  })
