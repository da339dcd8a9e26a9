/*
 * Checks the withholdings computed by law against those typed in the contract, mostly through
 * retencoesComALei. calcular builds one ordinary invoice and each case changes only what it is
 * about, so an expected number can be worked out from the baseline. Later tests cover how the city
 * of the service is found and what changes when the accountant publishes a decision. Amounts are
 * in cents.
 */
import { expect, test } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { baseComOContador } from '@/data/contador/linhasPublicadas'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import type { Posto } from '@/escalas/tipos'
import { retencoesDaEmissao } from '../../emitir/retencoesDaEmissao'
import { lerServicosFiscais } from '../../fiscal/lerServicosFiscais'
import type { Contrato } from '../../tipos'
import type { DatasDaNota } from '../calcularRetencoes'
import { partesDoPcc } from './arredondamento'
import { retencoesComALei, textoDaComparacao } from './compararComALei'
import type { ContextoDaLei } from './fatosDaNota'
import { issDoLocalDaPrestacao, postoDaPrestacao, postosDaFatura } from './localDaPrestacao'

/**
 * The service says `07.10` and the city `7.10`, and both must be read as the same item. Cleaning
 * then gets the city's 2% for that item, and events its general 5%.
 */
const config = lerServicosFiscais({
  baseFiscalAplicada: 4,
  servicos: [
    { id: 'limpeza', nome: 'Limpeza', itemLc116: '07.10' },
    { id: 'eventos', nome: 'Eventos', itemLc116: '17.10' },
  ],
  municipios: [{ ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5, issPorItem: { '7.10': 2 } }],
})
/**
 * Lower case and without the accent on purpose: it must still match the registered Niterói.
 */
const posto = { id: 'p', clienteId: 'c', municipio: 'niteroi', uf: 'rj' } as Posto
const contrato: Contrato = { id: 'k', numero: '1', clienteId: 'c', fiscal: { servicoId: 'limpeza' } }

type Caso = {
  bruto?: number
  empresa?: object
  cliente?: Partial<Cliente>
  contrato?: Partial<Contrato>
  contexto?: Partial<ContextoDaLei>
  datas?: DatasDaNota
}

/**
 * The baseline is R$ 10,000.00 billed by a company on presumed profit to a private one: 11% INSS,
 * 4.65% PCC, 1% IRRF and 2% ISS. The merges are shallow, so a case that gives `fiscal` or
 * `retencoes` replaces that whole object. The context comes last and can also override the post or
 * the settings.
 */
const calcular = (caso: Caso) =>
  retencoesComALei(
    caso.bruto ?? 1_000_000,
    { ...contrato, ...caso.contrato },
    {
      centralLigada: true,
      config,
      competencia: '2026-11',
      posto,
      empresa: { regimeTributario: 'presumido', ...caso.empresa } as Empresa,
      cliente: { tipoTomador: 'pj_privada', optanteSimples: false, ...caso.cliente } as Cliente,
      ...caso.contexto,
    },
    { emissao: '2026-12-01', vencimento: '2026-12-20', ...caso.datas },
  )

const de = (tipoTomador: Cliente['tipoTomador']): Caso => ({ cliente: { tipoTomador } })
const doSimples = (anexoSimples?: string): Caso => ({ empresa: { regimeTributario: 'simples', anexoSimples } })
/**
 * Only the due date moves to 2027; the issue date stays in December 2026, which shows that the due
 * date picks the PCC rate.
 */
const EM_2027 = { datas: { vencimento: '2027-01-10' } }
const FORA_DO_SIAFI = { contrato: { retencoes: { orgaoFederal: true, pagaPeloSiafi: false } } }

// The columns are INSS, PCC, IRRF and ISS; 0 means the law withholds nothing, null that it gives
// no answer. Outside Siafi, PCC and IRRF face the minimum together: 10,582 cents give 492 + 508 =
// 1,000 and are withheld, 10,571 give 492 + 507 = 999 and both drop to zero. For a private
// customer, an IRRF of exactly R$ 10.00 is waived. The company that joined Simples in December
// still counts as presumed profit, because the billed month is November.
test.each<[string, Caso, (number | null)[]]>([
  ['empresa privada', {}, [110_000, 46_500, 10_000, 20_000]],
  ['a vencer em 2027', EM_2027, [110_000, 10_000, 10_000, 20_000]],
  ['pessoa física', de('pessoa_fisica'), [0, 0, 0, 0]],
  ['condomínio', de('condominio'), [110_000, 46_500, 0, 20_000]],
  ['prefeitura', de('orgao_municipal'), [110_000, 0, 48_000, 20_000]],
  ['órgão federal', de('orgao_federal'), [110_000, 46_500, 48_000, 20_000]],
  ['órgão federal em 2027', { ...de('orgao_federal'), ...EM_2027 }, [110_000, null, null, 20_000]],
  ['R$ 10,00 fora do Siafi', { ...FORA_DO_SIAFI, bruto: 10_582 }, [1_164, 492, 508, 212]],
  ['R$ 9,99 fora do Siafi', { ...FORA_DO_SIAFI, bruto: 10_571 }, [1_162, 0, 0, 211]],
  ['IRRF de R$ 10,00', { bruto: 100_000 }, [11_000, 4_650, 0, 2_000]],
  ['tomador do Simples', { cliente: { optanteSimples: true } }, [110_000, 0, 10_000, 20_000]],
  ['Simples, anexo IV', doSimples('IV'), [110_000, 0, 0, null]],
  ['Simples, anexo III', doSimples('I-III'), [0, 0, 0, null]],
  [
    'Simples só a partir de dezembro',
    {
      empresa: {
        ...doSimples('I-III').empresa,
        anteriores: [{ campo: 'regimeTributario', ate: '2026-11-30', valor: 'presumido' }],
      },
    },
    [110_000, 46_500, 10_000, 20_000],
  ],
  ['MEI', { empresa: { regimeTributario: undefined, fiscal: { regime: 'mei' } } }, [0, 0, 0, 0]],
  ['outro serviço', { contrato: { fiscal: { servicoId: 'eventos' } } }, [null, 46_500, 10_000, null]],
  ['sem município', { contexto: { posto: null } }, [110_000, 46_500, 10_000, null]],
  ['sem tipo de tomador', de(undefined), [null, null, null, null]],
])('INSS, PCC, IRRF e ISS pela lei: %s', (_, caso, esperado) => {
  const { comparacao, gravadas } = calcular(caso)
  expect(comparacao?.itens.map(({ leiCentavos }) => leiCentavos)).toEqual(esperado)
  // The comparison keeps zeros and nulls, but the stored items hold only amounts actually
  // withheld, in the same order. With none at all, the stored value may be null.
  expect(gravadas?.itens.map(({ valorCentavos }) => valorCentavos) ?? []).toEqual(esperado.filter(Boolean))
})

/**
 * No rate is typed except the transport voucher, so the contract's defaults apply: INSS on 900,000
 * is 99,000, PCC 46,500, IRRF 10,000 and ISS at 5% 50,000, which add up to 205,500.
 */
const DIGITADO: Caso = {
  ...de('condominio'),
  contrato: {
    retencoes: { inssRetido: true, valeTransportePct: 10, pccRetido: true, irrfRetido: true, issRetido: true },
  },
}

test('sem a central vale o contrato, com aviso', () => {
  // Without a post the law has no answer for the ISS, so the text lists only the IRRF, which a
  // condominium does not withhold.
  const { gravadas, avisos, comparacao } = calcular({ ...DIGITADO, contexto: { centralLigada: false, posto: null } })
  expect(gravadas?.totalRetidoCentavos).toBe(205_500)
  expect(avisos).toEqual([expect.stringContaining('Vale o contrato (sem a Central Contábil')])
  expect(textoDaComparacao(comparacao)).toBe(
    'a retenção do contrato difere da lei — IRRF R$ 100,00 no contrato × R$ 0,00 pela lei (vale o contrato; confira com o contador)',
  )
})

// The IRRF disappears because the law answers zero, whereas the ISS stays at the contract's 50,000
// because the law does not answer. INSS gives the same 99,000 either way, as the law also deducts
// the 100,000 of transport voucher.
test('com a central vale a lei, e o contrato só onde ela não responde', () =>
  expect(calcular({ ...DIGITADO, contexto: { posto: null } })).toMatchObject({
    gravadas: {
      creditoInssCentavos: 99_000,
      itens: [
        { id: 'inss', pela: 'lei', deducoes: { valeTransporteCentavos: 100_000 } },
        { id: 'pcc', pela: 'lei' },
        { id: 'iss', valorCentavos: 50_000 },
      ],
    },
    avisos: [expect.stringContaining('segue a lei'), expect.stringContaining('ainda não responde: ISS')],
    comparacao: { quemMandou: 'motor' },
  }))

// Either record alone is enough to mark the company as under CPRB. In the title, `%%` prints a
// single percent sign and `%j` the case as JSON.
test.each([{ reinf: { optanteCprb: true } }, { esocial: { indDesFolha: '1' } }])(
  'na desoneração da folha, a lei não troca o INSS do contrato por 11%%: %j',
  empresa => {
    // 3.5% of 1,000,000 is 35,000: the contract's own rate survives, and the doubt goes to the
    // accountant's list.
    const { gravadas, comparacao } = calcular({ empresa, contrato: { retencoes: { inssRetido: true, inssPct: 3.5 } } })
    expect(gravadas?.creditoInssCentavos).toBe(35_000)
    expect(comparacao?.pendenciasPorQuem?.contador).toEqual([expect.stringContaining('CPRB')])
  },
)

test('com a Base incoerente fica tudo como no contrato', () => {
  const base = fonteDaBase()
  // Only the PIS rate is altered, yet the total must stay at the contract's 205,500: INSS and ISS,
  // which do not use that rate, are not taken from the law either.
  const linhas = base.linhas.map(linha =>
    linha.chave === 'retencao.csrf.aliquota_pis' ? { ...linha, valor: 1 } : linha,
  )
  expect(calcular({ ...DIGITADO, contexto: { fonte: { ...base, linhas } } })).toMatchObject({
    gravadas: { totalRetidoCentavos: 205_500 },
    avisos: [expect.stringContaining('incoerente')],
    comparacao: { quemMandou: 'contrato' },
  })
})

test('o que falta no cadastro é dito; nota zerada não se compara', () => {
  expect(textoDaComparacao(calcular(de(undefined)).comparacao)).toContain('faltam 4 dados no cadastro (INSS: o tipo')
  // With a gross of zero there is no comparison at all, rather than one full of zeros.
  expect(calcular({ ...DIGITADO, bruto: 0 }).comparacao).toBeNull()
})

test('a alíquota que a Base não tem é dita uma vez, e com o nome da cidade', () => {
  const semAliquota = { ...config, municipios: config.municipios.map(um => ({ ...um, issPct: null, issPorItem: {} })) }
  const { comparacao } = calcular({ contexto: { config: semAliquota } })
  // A list of exactly one item proves that the pending matter is not repeated. The pattern also
  // refuses a second `ISS` right after the prefix, and any mention of IBGE after the city's name.
  expect(comparacao?.pendencias).toEqual([expect.stringMatching(/^ISS: (?!ISS).*Niterói\/RJ(?!.*IBGE)/)])
})

// The exact parts are 100.5, 301.5 and 65.325, adding up to 467.325. Rounding the total gives 467,
// so PIS drops to 64 to close the sum with 101 and 302. Truncating gives 466 and rounding halves
// up 468. Halves to even turn 100.5 into 100 and 301.5 into 302, which makes 467 again.
test.each([
  ['arredondar_o_total', [101, 302, 64], 467],
  ['truncar_por_contribuicao', [100, 301, 65], 466],
  ['metade_para_cima_por_contribuicao', [101, 302, 65], 468],
  ['metade_para_o_par_por_contribuicao', [100, 302, 65], 467],
] as const)('as partes de R$ 100,50 com %s', (modo, [csll, cofins, pis], total) =>
  expect(partesDoPcc(10_050, { csll: 10_000, cofins: 30_000, pis: 6_500 }, modo)).toEqual({
    partes: { csll, cofins, pis },
    total,
  }),
)

test('o local da prestação só se presume quando o cliente está numa cidade só', () => {
  const fechado = { ...posto, id: 'q', municipio: 'Maricá', status: 'Inativo' } as Posto
  const iss = (postos: Posto[]) =>
    issDoLocalDaPrestacao({ contratoId: 'k' }, { config, contratos: [contrato], postos, clientes: [] })
  // The closed post in Maricá does not count, so one city is left.
  expect(iss([fechado, posto])).toEqual({ ibge: '3303302', nome: 'Niterói', issPct: 2 })
  expect(iss([posto, { ...fechado, status: 'Ativo' }])).toBeNull()
  // A post named outright is returned even when closed; being open matters only when the post has
  // to be presumed.
  expect(postoDaPrestacao(['q'], [posto, fechado], 'c')).toBe(fechado)
  const doContrato = { ...posto, contratoId: 'k' }
  // The customer has open posts in two cities, so no single post can be presumed. The answer comes
  // from the posts of contract k, which are all in Niterói.
  expect(iss([doContrato, { ...fechado, status: 'Ativo', contratoId: 'outro' }])?.nome).toBe('Niterói')
})

// When every post is closed, all of them speak for the city again. The post in Magé closed on a
// later date was still open in November, so that month has two cities and the law gives no single
// rate.
test.each<[string, Partial<Posto>[], number | null]>([
  ['na mesma cidade', [{}, { municipio: 'Niterói' }], 20_000],
  ['fechados com o contrato', [{ status: 'Inativo' }, { status: 'Inativo' }], 20_000],
  ['em duas cidades', [{}, { municipio: 'Magé' }], null],
  [
    'em duas cidades, um deles fechado depois do mês dela',
    [
      {},
      { municipio: 'Magé', status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-12-04', valor: 'Ativo' }] },
    ],
    null,
  ],
])('o ISS da fatura com dois postos %s', (_, dois, centavos) => {
  // The id is written last, so both posts stay distinct whatever the case overrides.
  const { comparacao } = retencoesDaEmissao(
    { brutoCentavos: 1_000_000, competencia: '2026-11', dataVencimento: '2026-12-20' },
    {
      centralLigada: true,
      config,
      contrato,
      postosDoCliente: dois.map((um, i) => ({ ...posto, contratoId: 'k', ...um, id: `p${i}` })),
      empresa: { regimeTributario: 'presumido' } as Empresa,
      cliente: { tipoTomador: 'pj_privada' } as Cliente,
      hoje: '2026-12-01',
    },
  )
  expect(comparacao?.itens.find(({ id }) => id === 'iss')?.leiCentavos).toBe(centavos)
})

test('renovado com outro contrato, dezembro ainda acha a cidade dos postos, que já são do novo', () => {
  // The post belonged to contract k until 31 December and belongs to `novo` from then on.
  const passou = { anteriores: [{ campo: 'contratoId', ate: '2026-12-31', valor: 'k' }], contratoId: 'novo' }
  const postos = [
    { ...posto, ...passou },
    { ...posto, id: 'q', municipio: 'Magé', contratoId: 'outro' },
  ]
  const cidades = (contratoId: string, competencia: string) =>
    postosDaFatura({ contratoId, clienteId: 'c', competencia }, postos, { ...contrato, id: contratoId }).postos.map(
      ({ municipio }) => municipio,
    )
  // For December the posts are taken back to the last day of the month, when this one was still
  // under k; January already finds it under the new contract.
  expect([cidades('k', '2026-12'), cidades('novo', '2027-01')]).toEqual([['niteroi'], ['niteroi']])
  const guia = { config, contratos: [contrato], postos, clientes: [] }
  // No month is given here and no post is under k today, so the search falls back to the contracts
  // each post has had.
  expect(issDoLocalDaPrestacao({ contratoId: 'k' }, guia)?.nome).toBe('Niterói')
})

/**
 * By default, a yes published for contract k and in force since January 2026; each case changes
 * the key, the value or the scope.
 */
function comPublicado(campos: Partial<ValorDoContador>) {
  const publicado = {
    id: 'v',
    valor: true,
    unidade: 'booleano',
    situacao: 'publicado',
    escopo: { tipo: 'contrato', id: 'k' },
    vigencia: { inicio: '2026-01-01', fim: null },
    ...campos,
  } as ValorDoContador
  return baseComOContador(fonteDaBase(), [publicado])
}

const PCC_DE_3 = { pccRetido: true, pccPct: 3 }
const ARREDONDAMENTO = ['retencao.geral.arredondamento_csrf_irrf', 'truncar_por_contribuicao', 'codigo'] as const

// On 1,000,099 cents, 4.65% is 46,504.60 and becomes 46,505, while the accountant's own 3% gives
// 30,003. Truncating each part gives 10,000 + 30,002 + 6,500 = 46,502. A yes settles only whether
// to withhold, so the contract's 3% does not replace the legal rate. An inherited decision, or one
// for another contract, changes nothing.
test.each<[string, readonly [string, unknown, string], Partial<ValorDoContador>, object, number]>([
  ['não retém', ['retencao.sofre.pcc', false, 'booleano'], {}, {}, 0],
  ['herdado não vence a lei', ['retencao.sofre.pcc', false, 'booleano'], { origem: 'herdado' }, {}, 46_505],
  [
    'de outro contrato',
    ['retencao.sofre.pcc', false, 'booleano'],
    { escopo: { tipo: 'contrato', id: 'x' } },
    {},
    46_505,
  ],
  ['retém, pela alíquota da lei', ['retencao.sofre.pcc', true, 'booleano'], {}, PCC_DE_3, 46_505],
  ['com alíquota própria', ['retencao.csrf.aliquota_total', 30_000, 'percentual'], {}, PCC_DE_3, 30_003],
  ['truncando cada parte', ARREDONDAMENTO, { escopo: { tipo: 'cnpj', id: 'e' } }, {}, 46_502],
])('o PIS/COFINS/CSLL que o contador publicou: %s', (_, [chave, valor, unidade], resto, retencoes, centavos) => {
  const contexto = { fonte: comPublicado({ chave, valor, unidade, ...resto } as Partial<ValorDoContador>) }
  // The company needs this id for the decision published with scope `cnpj` to reach it.
  const { gravadas } = calcular({ bruto: 1_000_099, empresa: { id: 'e' }, contrato: { retencoes }, contexto })
  expect(gravadas?.itens.find(({ id }) => id === 'pcc')?.valorCentavos ?? 0).toBe(centavos)
})

const EM_NITEROI = { ibge: '3303302', nome: 'Niterói', uf: 'RJ' }
// Events are item 17.10, which the law leaves to each municipality, so it is the accountant's yes
// that makes the ISS withheld. The rate is then sought in the contract, in the city and finally in
// the usual 5%, the one case that warns.
test.each<[string, object, object, number, boolean]>([
  ['a do município, se o contrato não diz nenhuma', { issPct: 2 }, {}, 20_000, false],
  ['a que se escreveu no contrato', { issPct: 2 }, { issPct: 3 }, 30_000, false],
  ['a de sempre, com um aviso, se a do município não se sabe', {}, {}, 50_000, true],
])('o ISS que o contador manda reter é %s', (_, doMunicipio, retencoes, centavos, avisa) => {
  const contexto = {
    fonte: comPublicado({ chave: 'retencao.sofre.iss' }),
    config: lerServicosFiscais({ ...config, municipios: [{ ...EM_NITEROI, ...doMunicipio }] }),
  }
  const noContrato = { fiscal: { servicoId: 'eventos' }, retencoes: { issRetido: true, ...retencoes } }
  const { gravadas, avisos } = calcular({ contrato: noContrato, contexto })
  expect(gravadas?.itens.find(({ id }) => id === 'iss')?.valorCentavos).toBe(centavos)
  // With no warnings this would be undefined, which is not false: even the cases that expect no
  // ISS warning need another one in the list.
  expect(avisos.at(-1)?.includes('ISS: ')).toBe(avisa)
})

const ACEITO = { ajustesDaCentral: { retencoes__issRetido: true } }
test.each<[string, string, boolean, object, number]>([
  ['o ISS que a lei manda, se o contrato herdou que não', 'iss', true, {}, 20_000],
  ['nada, se o contador aceitou o "não" do contrato', 'iss', true, ACEITO, 0],
  ['nada, se diz que não', 'iss', false, {}, 0],
  ['nada, se a alíquota do contrato dá pouco', 'irrf', true, { retencoes: { irrfRetido: true, irrfPct: 0.1 } }, 0],
])('o que o contador decide para a empresa retém %s', (_, tipo, valor, noContrato, centavos) => {
  const contexto = {
    fonte: comPublicado({ chave: `retencao.sofre.${tipo}`, valor, escopo: { tipo: 'cnpj', id: 'e' } }),
  }
  const { gravadas } = calcular({ empresa: { id: 'e' }, contrato: noContrato, contexto })
  // An item that was not withheld is absent from the list, and counts here as zero.
  expect(gravadas?.itens.find(({ id }) => id === tipo)?.valorCentavos ?? 0).toBe(centavos)
})
