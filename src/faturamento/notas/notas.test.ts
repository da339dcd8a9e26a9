/*
 * Checks the path from an invoice to a draft note and the helpers around it: withholdings, ISS
 * rate, approximate taxes, code warnings and due dates. One baseline of company, client, contract
 * and invoice yields a draft with no blocking problem, and most cases change a single piece of it
 * through `montar`. Problems come back as data next to the draft, so the tests look at both: a
 * blocking problem may or may not leave a draft to show.
 */
import { expect, test } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import type { CalendarioDoIss } from '../fiscal/baseMunicipal'
import { lerServicosFiscais } from '../fiscal/lerServicosFiscais'
import { baseCom, NITEROI, naBase } from '../fiscal/paraTestes'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import type { Contrato, Fatura, RetencoesDaFatura } from '../tipos'
import { aliquotaDoIssDaNota, tributosAproximados } from './aliquotas'
import { conferirCodigosDaNota } from './conferirCodigosDaNota'
import { previaDaNota } from './contextoDaNota'
import { type ContextoDaNota, emiteNotas, montarRascunhoDaNota } from './montarRascunhoDaNota'
import { retencoesDaNota } from './retencoesDaNota'
import { vencimentoIssDoMes } from './vencimentoIssDoMes'

const niteroi = { ibge: NITEROI, nome: 'Niterói', uf: 'RJ', issPct: 5 }
const config = lerServicosFiscais({ municipios: [niteroi] })
const limpeza = config.servicos.find(({ id }) => id === 'limpeza')!
const fiscal = { provedor: 'nacional', municipioIbge: NITEROI }
const empresa: Empresa = { id: 'e', nome: 'Alfa', cnpj: '11.222.333/0001-81', regimeTributario: 'presumido', fiscal }
const cliente: Cliente = { id: 'c', nome: 'Ana', cnpj: '529.982.247-25' }
/**
 * The city has no accent or capital and the state is in lower case, yet the first test expects
 * `Niterói/RJ` in the description.
 */
const contrato: Contrato = {
  id: 'ct',
  numero: 'CT-1',
  clienteId: 'c',
  fiscal: { servicoId: 'limpeza' },
  enderecos: [
    {
      cep: '24020-000',
      logradouro: 'Rua A',
      numero: '1',
      bairro: 'Centro',
      cidade: 'niteroi',
      uf: 'rj',
      postoId: 'p',
      servicoId: 'sumiu',
    },
  ],
  retencoes: {
    inssRetido: true,
    inssPct: 11,
    valeTransporteCentavos: 100_000,
    pccRetido: true,
    pccPct: 4.65,
    issRetido: true,
    issPct: 5,
  },
}
/**
 * Withholdings are computed from the contract above, not typed in, so changing a rate there also
 * changes the amounts the description test expects.
 */
const fatura: Fatura = {
  id: 'f',
  status: 'Emitida',
  clienteId: 'c',
  postoId: 'p',
  competencia: '2026-11',
  descricao: 'SERVIÇOS DE LIMPEZA, MANUTENÇÃO E CONSERVAÇÃO',
  valorCentavos: 1_000_000,
  retencoes: retencoesDoContrato(1_000_000, contrato, { emissao: '2026-11-20' }).gravadas!,
}
/**
 * The merge is shallow: an override replaces the whole object, so callers spread the baseline
 * themselves when they want to change one nested field.
 */
const montar = (outro: Partial<ContextoDaNota> = {}) =>
  montarRascunhoDaNota({ fatura, contrato, empresa, cliente, config, hoje: '2026-11-20', ...outro })

test('a nota bate com a fatura no centavo e discrimina o que saiu da base do INSS', () => {
  const { rascunho, problemas } = montar()
  // Only blocking problems must be absent; milder warnings would not fail this line.
  expect(problemas.filter(({ nivel }) => nivel === 'bloqueia')).toEqual([])
  expect(rascunho).toMatchObject({
    dataCompetencia: '2026-11-20',
    ambiente: 'homologacao',
    tomador: { tipo: 'cpf', documento: '52998224725' },
    valores: { issRetido: true, liquidoCentavos: fatura.retencoes!.liquidoCentavos },
    ibscbs: { cst: '000', cIndOp: '020201', cbsCentavos: 8_550 },
  })
  // The INSS base is 10,000.00 less 1,000.00 of transport vouchers, so 11% of 9,000.00 gives
  // 990.00. The 4.65% and the ISS apply to the full 10,000.00: 65.00 + 300.00 + 100.00 = 465.00,
  // and 5% gives 500.00.
  expect(rascunho?.servico.descricao).toBe(
    'Serviços de limpeza, manutenção e conservação — competência 11/2026. Local da prestação: Niterói/RJ. ' +
      'Retenções na fonte: INSS R$ 990,00; PIS R$ 65,00, COFINS R$ 300,00, CSLL R$ 100,00; ISS R$ 500,00. ' +
      'Retenção de 11% de INSS prevista na IN RFB 2.110/2022. Deduções da base de cálculo: Vale-transporte R$ 1.000,00 ' +
      '(art. 120) — total R$ 1.000,00. Base de cálculo do INSS R$ 9.000,00 (valor do serviço R$ 10.000,00).',
  )
})

/**
 * Builds a post with only the fields these cases read; `resto` comes last, so it can move the post
 * to another contract or make it inactive.
 */
const posto = (id: string, municipio: string, resto: Partial<Posto> = {}) =>
  ({ id, nome: id, clienteId: 'c', contratoId: 'ct', municipio, uf: 'RJ', status: 'Ativo', ...resto }) as Posto

test('a cidade do contrato vale mais que a do posto de outro contrato do mesmo cliente', () => {
  // With no `postoId`, the place of service has to be worked out from the contract and the posts.
  const doMes = { ...fatura, postoId: undefined, contratoId: 'ct', empresaId: 'e' }
  const contratos = [{ ...contrato, enderecos: [{ cidade: 'Niterói', uf: 'RJ' }] }]
  const postos = [posto('a', 'Magé', { contratoId: 'outro' })]
  const listas = { contratos, empresas: [empresa], clientes: [cliente], postos, config, hoje: '2026-11-20' }
  expect(previaDaNota(doMes, listas).rascunho?.servico.municipioPrestacaoIbge).toBe(NITEROI)
})

// Posts of the contract come first: in the first row the Magé post has no contract and is ignored.
// Inactive posts do not count, and `NITEROI` matches `Niterói`. A post with no contract serves
// when the contract has none of its own. Two active cities leave the municipality undecided, and
// the problem names both.
test.each<[string, Posto[], string | undefined, string]>([
  ['o único do contrato', [posto('a', 'Niterói'), posto('b', 'Magé', { contratoId: null })], NITEROI, ''],
  [
    'vários numa cidade só',
    [posto('a', 'Niterói'), posto('b', 'NITEROI'), posto('c', 'Magé', { status: 'Inativo' })],
    NITEROI,
    '',
  ],
  ['o do cliente', [posto('a', 'Niterói', { contratoId: null })], NITEROI, ''],
  ['cidades diferentes', [posto('a', 'Niterói'), posto('b', 'Magé')], undefined, 'Niterói/RJ, Magé/RJ'],
])('a fatura do mês, que não diz o posto, acha o município: %s', (_, postos, ibge, recusa) => {
  const doMes = { ...fatura, postoId: undefined, contratoId: 'ct' }
  const contratos = [{ ...contrato, enderecos: [] }]
  const listas = { contratos, empresas: [empresa], clientes: [cliente], postos, config, hoje: '2026-11-20' }
  const { rascunho, problemas } = previaDaNota({ ...doMes, empresaId: 'e' }, listas)
  // The optional chaining also gives undefined when there is no draft at all, which is how an
  // undecided city may show up.
  expect(rascunho?.servico.municipioPrestacaoIbge).toBe(ibge)
  expect(problemas.map(({ texto }) => texto).join()).toContain(recusa)
})

const doSimples = { ...empresa, regimeTributario: 'simples' } as const

test('a nota sai com o regime do mês dela, e não com o que a empresa já tem marcado para janeiro', () => {
  // `ate` is the last day the old value holds. The note is from November 2026, inside that period,
  // so `presumido` wins over the current `simples`.
  const anteriores = [{ campo: 'regimeTributario', ate: '2026-12-31', valor: 'presumido' }]
  expect(montar({ empresa: { ...doSimples, anteriores } }).rascunho?.prestador.regimeId).toBe('presumido')
})

// Each row gives an excerpt of the blocking message, whether a draft still exists, and the
// override that causes it. Lacking a service, a single city, matching totals or a provider leaves
// no draft. A cancelled invoice, a bad document or a wrong rate blocks but keeps the draft. The
// CPF ending in 26 fails its check digit, since the baseline ends in 25. In the last row the rate
// stored under 2026-10 is the one applied to a 2026-11 invoice.
test.each<[string, boolean, Partial<ContextoDaNota>]>([
  ['serviço fiscal', false, { contrato: null }],
  [
    'Niterói/RJ, Magé/RJ',
    false,
    { contrato: { ...contrato, enderecos: ['Niterói', 'Magé'].map(cidade => ({ cidade, uf: 'RJ' })) } },
  ],
  ['não fecham', false, { fatura: { ...fatura, retencoes: { ...fatura.retencoes!, liquidoCentavos: 1 } } }],
  ['Falta o caminho', false, { empresa: { ...empresa, fiscal: { municipioIbge: NITEROI } } }],
  ['Só fatura emitida', true, { fatura: { ...fatura, status: 'Cancelada' } }],
  ['vazio ou inválido', true, { cliente: { ...cliente, cnpj: '529.982.247-26' } }],
  ['a confirmar', true, { empresa: { ...empresa, fiscal: { ...fiscal, ambiente: 'producao' } } }],
  ['a alíquota é 3%', true, { config: lerServicosFiscais({ municipios: [{ ...niteroi, issPct: 3 }] }) }],
  [
    'a alíquota é 2,01%',
    true,
    { empresa: { ...doSimples, fiscal: { ...fiscal, issDoSimplesPorMes: { '2026-10': 2.01 } } } },
  ],
])('bloqueia: %s', (trecho, temRascunho, outro) => {
  const { rascunho, problemas } = montar(outro)
  // Only the first blocking problem is compared, so a new check that also blocks and runs earlier
  // can break these rows.
  expect(problemas.find(({ nivel }) => nivel === 'bloqueia')?.texto).toContain(trecho)
  expect(rascunho !== null).toBe(temRascunho)
})

const certificadoFiscal = { titular: 'Alfa', cnpj: '11222333000181', validade: '2027-11-20' }
// The national provider needs both a certificate and a tax regime; the simulated one passes
// without a certificate.
test.each<[string, Partial<Empresa>, boolean]>([
  ['que nunca disse por onde', { fiscal: {} }, false],
  ['do Emissor Nacional, sem certificado', {}, false],
  ['do Emissor Nacional, com certificado', { certificadoFiscal }, true],
  ['com certificado e sem regime', { certificadoFiscal, regimeTributario: undefined }, false],
  ['que só simula', { fiscal: { ...fiscal, provedor: 'simulado' } }, true],
])('emite notas por aqui a empresa %s', (_, mudanca, emite) =>
  expect(emiteNotas({ ...empresa, ...mudanca }, '2026-10', '2026-11-20')).toBe(emite),
)

test('no Simples o ISS não retido fica no DAS, e a nota simulada nunca é de produção', () => {
  // Without withholdings on the invoice the net amount equals the full 1,000,000 cents. The
  // company asks for production, but the simulated provider forces the test environment.
  const { rascunho } = montar({
    fatura: { ...fatura, retencoes: undefined },
    empresa: { ...doSimples, fiscal: { ...fiscal, provedor: 'simulado', ambiente: 'producao' } },
  })
  expect(rascunho).toMatchObject({ ambiente: 'homologacao', valores: { issPct: null, liquidoCentavos: 1_000_000 } })
})

// The service type decides where the ISS is due. The contract address is in Niterói and the
// client's in Rio, so the result shows which one was used.
test('mão de obra deve o ISS no tomador; sem o endereço dele, no lugar do serviço, com aviso', () => {
  const maoDeObra = { ...contrato, fiscal: { servicoId: 'mao-de-obra' } }
  const rio = { ibge: '3304557', nome: 'Rio de Janeiro', uf: 'RJ' }
  const enderecoFiscal = {
    cep: '20040-020',
    logradouro: 'Rua A ',
    numero: '1',
    complemento: '',
    bairro: 'Centro',
    cidade: rio.nome,
    uf: 'RJ',
  }
  const comEndereco = montar({
    contrato: maoDeObra,
    cliente: { ...cliente, enderecoFiscal },
    config: lerServicosFiscais({ municipios: [niteroi, rio] }),
  }).rascunho
  expect(comEndereco?.servico.municipioPrestacaoIbge).toBe(rio.ibge)
  // The address comes out normalised: the hyphen leaves the CEP and the trailing space leaves the
  // street.
  expect(comEndereco?.tomador.endereco).toMatchObject({ cep: '20040020', logradouro: 'Rua A', municipioIbge: rio.ibge })
  const { rascunho, problemas } = montar({ contrato: maoDeObra })
  expect(rascunho?.servico.municipioPrestacaoIbge).toBe(NITEROI)
  expect(problemas.some(({ texto }) => texto.includes('sem endereço fiscal'))).toBe(true)
})

// A `pcc` of 465 splits into 100 + 300 + 65, in the proportion 1 : 3 : 0.65, while `soCsll` puts
// it all in CSLL. Null items are skipped and a missing total is accepted. When items and total
// disagree (1000 against 999), or the tax is unknown, the amounts stay at zero and a problem is
// reported instead.
test.each([
  [[{ id: 'pcc', valorCentavos: 465 }, null], undefined, { csll: 100, cofins: 300, pis: 65, total: 465 }],
  [[{ id: 'pcc', valorCentavos: 465, soCsll: true }], 465, { csll: 465, cofins: 0, pis: 0 }],
  [[{ id: 'inss', valorCentavos: 1000 }], 999, { inss: 0, total: 0, problema: expect.stringContaining('não fecham') }],
  [[{ id: 'inss', valorCentavos: null }], 0, { problema: 'A retenção "inss" da fatura está com valor ilegível.' }],
  [[{ id: 'cide', valorCentavos: 1 }], 1, { total: 0, problema: expect.stringContaining('não sabe lançar') }],
])('retenções %j com total %s', (itens, totalRetidoCentavos, esperado) => {
  // The cast lets malformed items past the compiler, since stored invoices are what the function
  // has to survive.
  const retencoes = { itens, totalRetidoCentavos } as RetencoesDaFatura
  expect(retencoesDaNota({ ...fatura, retencoes })).toMatchObject(esperado)
})

// Order of precedence for the rate: the municipality's own record (3), then the verified base (2),
// then the contract (5). An unverified base entry is passed over.
test.each([
  [3, true, 3, 'cadastro'],
  [null, true, 2, 'base'],
  [null, false, 5, 'contrato'],
])('com %s no cadastro e base verificada %s, o ISS é %d', (issPct, verificado, pct, origem) => {
  const base = baseCom({ servicos: [naBase('071002', { aliquota: 2, verificado })] })
  const nota = { municipio: { ...niteroi, issPct }, itemLc116: '7.10', servico: limpeza, contrato }
  expect(aliquotaDoIssDaNota(nota, base)).toMatchObject({ pct, origem })
})

// The municipal 2.005 must become 2.01. In binary floating point 2.005 is stored slightly below
// its value, so a plain `Math.round(x * 100) / 100` would give 2.
test.each([
  [2, { tipo: 'indicador' }],
  [3, { tipo: 'simples', pct: 6 }],
  [1, { tipo: 'percentual', fed: 11.33, est: 0, mun: 2.01, estimado: true }],
] as const)('tributos aproximados de quem tem opSimpNac %d', (opSimpNac, esperado) => {
  expect(tributosAproximados({ opSimpNac }, 2.005, { pTotTribSN: 6 })).toEqual(esperado)
})

test('os avisos vêm do serviço, do município e do caminho, e calam quando tudo confere', () => {
  // The base entry disagrees with the note on purpose: municipal code 002 against 003, 2% against
  // 5%, and a deduction the note does not carry.
  const servicos = [naBase('071001', { cTribMun: '002', aliquota: 2, admiteDeducao: ['003'] })]
  const nota = {
    municipioIbge: NITEROI,
    cTribMun: '003',
    issPct: 5,
    provedor: 'nacional',
    municipioEmissorIbge: NITEROI,
  } as const
  const avisos = conferirCodigosDaNota(
    { ...nota, servico: { ...limpeza, itemLc116: '07.10', cTribNac: '071001' } },
    baseCom({ caminho: 'intermediario', servicos }),
  )
  // The comparison covers order and count too, so an extra or moved warning fails.
  expect(avisos.map(({ texto }) => texto)).toEqual(
    ['LOGRADOUROS', 'a nota leva 003 (Lei 1).', 'diz 2% em Niterói', 'admite dedução', 'E0039'].map(trecho =>
      expect.stringContaining(trecho),
    ),
  )
  // The other half of the rule: each service of the configuration, checked with the usual Niterói
  // data, must raise no warning.
  expect(config.servicos.flatMap(servico => conferirCodigosDaNota({ ...nota, servico }))).toEqual([])
})

// 9 de janeiro de 2027 é sábado.
test.each([
  [{ regra: 'dia', dia: 8 }, '2027-01-08', false],
  [{ regra: 'dia', dia: 9, diaNaoUtil: 'prorroga' }, '2027-01-11', false],
  [{ regra: 'dia', dia: 9, diaNaoUtil: 'antecipa' }, '2027-01-08', false],
  [{ regra: 'dia', dia: 9 }, '2027-01-08', true],
  [{ regra: 'dia', dia: 0 }, null, true],
  [{ regra: 'dia', dia: 8, verificado: false }, null, true],
  [{ regra: 'tabela', porCompetencia: { '2026-12': '2027-01-06' } }, '2027-01-06', false],
  [{ regra: 'tabela', porCompetencia: {} }, null, true],
])('o ISS de dezembro, com %j, vence em %s', (regra, data, aConfirmar) => {
  // `regra` is spread last so a row can turn `verificado` off. December's ISS falls due in
  // January: Saturday the 9th moves to Monday the 11th with `prorroga` and to Friday the 8th with
  // `antecipa`. With neither set, the earlier date is used and marked to be confirmed. An
  // impossible day, an unverified rule or a month absent from the table gives no date.
  const issVencimento = { norma: 'Lei 1', verificado: true, ...regra } as CalendarioDoIss
  expect(vencimentoIssDoMes(NITEROI, '2026-12', {}, baseCom({ issVencimento }))).toMatchObject({ data, aConfirmar })
})
