/*
 * Exercises the fiscal settings from reading to correction: damaged documents, confirmations tied
 * to content, catalog updates, and proposals drawn from the municipal base. Each test feeds a raw
 * object to lerServicosFiscais or asks caminhoSugerido directly, and most of the later ones swap
 * in a small invented base so that the expected codes and rates don't depend on the real one.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { BASE_MUNICIPAL } from './baseMunicipal'
import { caminhoSugerido } from './caminhoSugerido'
import { issForaDaFaixa } from './codigos'
import { assinaturaDoMunicipio, assinaturaDoServico } from './confirmacoes'
import { lerServicosFiscais } from './lerServicosFiscais'
import { issDoItem, municipioPorNome } from './municipios'
import { baseCom, NITEROI, naBase } from './paraTestes'
import { aplicarPropostasDaBase, propostasDaBaseFiscal } from './propostasDaBase'

const niteroi = { ibge: NITEROI, nome: 'Niterói', uf: 'RJ', issPct: null }
/**
 * The cTribNac equals an old default, while the NBS 999 matches none, so one record shows both a
 * field that gets replaced and a field that is kept.
 */
const limpeza = { id: 'limpeza', nome: 'Limpeza', itemLc116: '7.10', cTribNac: '071001', nbs: '999' }

test.each([undefined, 'lixo', [], { servicos: 3, municipios: {}, ibscbs: [], baseFiscalAplicada: 1 }])(
  'sem listas legíveis (%j), vale o padrão, todo a confirmar e sem correções',
  gravado => {
    const config = lerServicosFiscais(gravado)
    // The last input has keys of the wrong type, and servicos: 3 counts as no list at all. Without
    // a list there is nothing old to correct, hence no correcoesDaBase.
    expect([config.servicos.length, config.municipios.length, config.correcoesDaBase]).toEqual([7, 92, undefined])
    expect([...config.servicos, ...config.municipios, config.ibscbs].every(um => um.aConfirmar)).toBe(true)
    expect(municipioPorNome(config, ' NITEROI', 'rj')?.ibge).toBe(NITEROI)
    // The default municipalities are all in RJ, so asking with BA finds nothing, whatever the
    // name.
    expect(municipioPorNome(config, 'Valença', 'BA')).toBeNull()
  },
)

test('o registro estragado sai sozinho, e alíquota vazia não vira zero', () => {
  const { servicos, municipios } = lerServicosFiscais({
    baseFiscalAplicada: 4,
    servicos: [null, { id: 7 }, { id: 'a', nbs: '1.1802.90.00', cTribMunPorMunicipio: { [NITEROI]: '000' } }],
    municipios: [{}, { ...niteroi, uf: ' rj', issPct: '', prazoCancelamentoDias: -1, issPorItem: { '7.10': 0 } }],
  })
  // The null entry and the numeric id are dropped, the dotted NBS is reduced to digits, and the
  // municipal code 000 is refused, which leaves no cTribMunPorMunicipio key.
  expect(servicos).toEqual([{ id: 'a', nome: '', itemLc116: '', cTribNac: '', nbs: '118029000', aConfirmar: true }])
  expect(municipios).toMatchObject([{ uf: 'RJ', issPct: null, prazoCancelamentoDias: null }])
  // A rate of 0 recorded for item 7.10 is a real answer; 11.02 has no entry and falls back to the
  // blank default, which is null.
  expect(['7.10', '11.02'].map(item => issDoItem(municipios[0]!, item))).toEqual([0, null])
})

test('a confirmação cai quando o conteúdo muda, diga o que disser a marca gravada', () => {
  // The signature is taken at 6%. Reading 6% again matches it and overrides the saved aConfirmar:
  // true; reading 7% no longer matches, so the saved false doesn't count either.
  const confirmado = { ...niteroi, issPct: 6 }
  const confirmacoes = {
    [`municipio:${NITEROI}`]: { assinatura: assinaturaDoMunicipio(confirmado), foraDaFaixa: true },
  }
  const ler = (um: object) => lerServicosFiscais({ municipios: [um], confirmacoes }).municipios[0]
  expect(ler({ ...confirmado, aConfirmar: true })).toMatchObject({ aConfirmar: false, foraDaFaixaConfirmada: true })
  expect(ler({ ...niteroi, issPct: 7, aConfirmar: false })).toMatchObject({
    aConfirmar: true,
    foraDaFaixaConfirmada: false,
  })
  // Both ends of the range are accepted: 2 and 5 pass, 1.99 and 6 don't.
  expect([1.99, 2, 5, 6].map(pct => issForaDaFaixa(pct, '2026-12-01', fonteDaBase()))).toEqual([
    true,
    false,
    false,
    true,
  ])
})

test('a atualização troca só o padrão antigo de quem não foi confirmado, e traz os serviços novos', () => {
  // Version 1 of the old catalog records 071001 as the default for limpeza, so that code counts as
  // untouched and may be replaced; its NBS was 1, so 999 counts as typed by someone.
  const base = { ...BASE_MUNICIPAL, catalogosAntigos: { 1: { limpeza: { cTribNac: '071001', nbs: '1' } }, 2: {} } }
  const ler = (baseFiscalAplicada: number, confirmacoes = {}) =>
    lerServicosFiscais({ servicos: [limpeza], baseFiscalAplicada, confirmacoes }, base)
  const escolta = 'serviço novo: Escolta armada (veículos e cargas)'
  expect(ler(1).servicos[0]).toMatchObject({ cTribNac: '071002', nbs: '999' })
  expect(ler(1).correcoesDaBase).toEqual([
    'Limpeza: cTribNac 071001 → 071002',
    'serviço novo: Monitoramento eletrônico (alarme/CFTV)',
    escolta,
  ])
  // Starting from version 3, just the service added after it is announced.
  expect(ler(3).correcoesDaBase).toEqual([escolta])
  // A confirmation signed over this exact content protects the old code from the update.
  expect(ler(1, { 'servico:limpeza': { assinatura: assinaturaDoServico(limpeza) } }).servicos[0]).toMatchObject({
    cTribNac: '071001',
    aConfirmar: false,
  })
})

test.each([
  [[5, 2, 2, 5, 2], 2, { '11.02': 5, '7.11': 5 }],
  [[2, 2, 5, 5], 5, { '11.02': 2, '11.03': 2 }],
])('com as alíquotas %j, a padrão é %d e só as outras ficam por item', (aliquotas, issPct, issPorItem) => {
  // The rates pair with these codes by position. In the first case 2% wins with three items,
  // leaving 5% for 11.02 and 7.11; in the second, two against two, the tie goes to the higher
  // rate.
  const codigos = ['110201', '110301', '071002', '071102', '170501']
  const base = baseCom({ servicos: aliquotas.map((aliquota, i) => naBase(codigos[i]!, { aliquota })) })
  const config = lerServicosFiscais({ municipios: [niteroi] })
  const propostas = propostasDaBaseFiscal(config, base)
  const aplicado = aplicarPropostasDaBase(config, propostas)
  // One proposal per item plus one for the default, since nothing is filled in yet.
  expect(propostas).toHaveLength(aliquotas.length + 1)
  expect([aplicado.municipios[0]!.issPct, aplicado.municipios[0]!.issPorItem]).toEqual([issPct, issPorItem])
  // Applying everything must leave nothing to propose, and the original config must remain
  // unchanged.
  expect(propostasDaBaseFiscal(aplicado, base)).toEqual([])
  expect(config.municipios[0]!.issPct).toBeNull()
})

test('a leitura de um catálogo antigo preenche o que está vazio e deixa o que foi digitado como proposta', () => {
  const base = baseCom({ prazoCancelamentoDias: 30, servicos: [naBase('071001', { cTribMun: '002', aliquota: 5 })] })
  const config = lerServicosFiscais({ servicos: [limpeza], municipios: [{ ...niteroi, issPct: 3 }] }, base)
  // The first two lines come from the catalog correction; the ones filled in from the base follow
  // them.
  expect(config.correcoesDaBase?.slice(2)).toEqual([
    'Limpeza — código municipal em Niterói/RJ (07.10.01.002): nenhum → 002',
    'Niterói/RJ — prazo para cancelar sem análise fiscal: não sei → 30 dias',
  ])
  // The typed 3% isn't empty, so the base's 5% waits as a proposal instead of replacing it.
  const propostas = propostasDaBaseFiscal(config, base)
  expect(propostas).toMatchObject([{ id: `aliquota:${NITEROI}:7.10`, antes: '3%', depois: '5%' }])
  // A proposal carrying the code 000 is ignored when applied, and the catalog comes back equal.
  const zerada = { ...propostas[0]!, tipo: 'codigo-municipal', servicoId: 'limpeza', valor: '000' } as const
  expect(aplicarPropostasDaBase(config, [zerada])).toEqual(config)
})

test('o caminho sugerido segue a base, e não há sugestão fora dela', () => {
  expect(caminhoSugerido('3304557')).toMatchObject({
    provedor: 'nacional',
    verificado: false,
    texto:
      'Rio de Janeiro emite pelo Emissor Nacional desde 01/01/2026 — caminho sugerido: Direto pelo Emissor Nacional (grátis).',
  })
  expect(caminhoSugerido(NITEROI)).toBeNull()
  // A deadline of 0 days is still shown, and without prazoVerificado the text says it isn't
  // verified.
  const base = baseCom({ caminho: 'intermediario', prazoCancelamentoDias: 0, prazoNorma: 'Decreto 2' })
  expect(caminhoSugerido(NITEROI, base)).toMatchObject({
    provedor: 'focus',
    prazoTexto: 'Prazo para cancelar sem análise fiscal: 0 dias (Decreto 2 — não verificado).',
  })
})
