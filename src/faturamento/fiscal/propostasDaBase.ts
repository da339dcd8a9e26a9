/*
 * Compares the fiscal settings with the municipal base and turns each difference into a proposal
 * that can be shown, chosen and applied. For each municipality known to the base,
 * propostasDaBaseFiscal pairs the services in use with their entries and asks separately for
 * codes, rates and deadline. aplicarPropostasDaBase writes the chosen ones into a copy and marks
 * again what needs confirming. preencherPelaBase joins both steps, applying without asking the
 * proposals that fill a gap.
 */
import { percentualEmTexto } from '@/data/texto/numeros'
import {
  BASE_MUNICIPAL,
  fonteDoPrazo,
  fonteEmTexto,
  type MunicipioNaBase,
  municipioNaBase,
  type ServicoNaBase,
  servicoNaBase,
} from './baseMunicipal'
import { ehCodigoMunicipal, formatarCodigoNacional, mesmaAliquota } from './codigos'
import { confirmacaoDoMunicipio, confirmacaoDoServico, marcarOQueFaltaConfirmar } from './confirmacoes'
import { issDoItem, municipioPorIbge } from './municipios'
import type { MunicipioFiscal, ServicoFiscal, ServicosFiscais } from './tipos'

/**
 * The antes and depois texts are for display, while valor is what gets written: a string for a
 * municipal code, a number for a rate or a deadline in days.
 */
export interface PropostaDaBase {
  id: string
  tipo: 'codigo-municipal' | 'aliquota-padrao' | 'aliquota-do-item' | 'prazo'
  ibge: string
  municipio: string
  servicoId?: string
  itemLc116?: string
  rotulo: string
  antes: string
  depois: string
  valor: string | number
  confirmadoPorGente: boolean
  verificado: boolean
  fonte: string
}

/** Um município do catálogo, ao lado do que a base sabe dele. */
interface Confronto {
  config: ServicosFiscais
  municipio: MunicipioFiscal
  daBase: MunicipioNaBase
  servicos: { servico: ServicoFiscal; entrada: ServicoNaBase }[]
  comum: Pick<PropostaDaBase, 'ibge' | 'municipio' | 'confirmadoPorGente'>
}

const SEM_CODIGO = 'nenhum'

const origemDe = (entrada: ServicoNaBase) => ({ verificado: entrada.verificado, fonte: fonteEmTexto(entrada) })

const propostasDeCodigo = ({ config, servicos, comum }: Confronto): PropostaDaBase[] =>
  servicos.flatMap(({ servico, entrada }) => {
    const atual = servico.cTribMunPorMunicipio?.[comum.ibge]
    const codigo = entrada.cTribMun
    // An entry that depends on the activity has no single right code, so nothing is proposed for
    // it.
    if (!codigo || entrada.dependeDaAtividade || atual === codigo) return []
    return {
      ...comum,
      ...origemDe(entrada),
      id: `codigo:${servico.id}:${comum.ibge}`,
      tipo: 'codigo-municipal',
      servicoId: servico.id,
      itemLc116: servico.itemLc116,
      rotulo: `${servico.nome} — código municipal em ${comum.municipio} (${formatarCodigoNacional(entrada.cTribNac)}.${codigo})`,
      antes: atual ?? SEM_CODIGO,
      depois: codigo,
      valor: codigo,
      confirmadoPorGente: confirmacaoDoServico(config.confirmacoes, servico) !== null,
    }
  })

function propostasDeAliquota({ municipio, servicos, comum }: Confronto): PropostaDaBase[] {
  // Rates belong to the item, not the service: vigilancia and monitoramento both use 11.02, so the
  // first one with a rate speaks for the item and the others are dropped.
  const itens = servicos
    .flatMap(({ servico: { itemLc116: item }, entrada }) =>
      item && entrada.aliquota !== undefined ? { item, pct: entrada.aliquota, entrada } : [],
    )
    .filter(({ item }, i, todos) => todos.findIndex(um => um.item === item) === i)
  const proposta = ({ pct, entrada }: (typeof itens)[number]) => ({
    ...comum,
    ...origemDe(entrada),
    depois: percentualEmTexto(pct),
    valor: pct,
  })
  const quantos = (pct: number) => itens.filter(um => mesmaAliquota(um.pct, pct)).length
  // The most frequent rate becomes the default, and a tie goes to the higher one: 2, 2, 5, 5 gives
  // 5. The copy keeps itens in catalog order for the loop below.
  const [maisComum] = [...itens].sort((a, b) => quantos(b.pct) - quantos(a.pct) || b.pct - a.pct)
  const propostas: PropostaDaBase[] = []
  if (maisComum && municipio.issPct === null)
    propostas.push({
      ...proposta(maisComum),
      id: `aliquota-padrao:${comum.ibge}`,
      tipo: 'aliquota-padrao',
      rotulo: `${comum.municipio} — alíquota padrão do ISS`,
      antes: '—',
    })
  for (const um of itens) {
    // This reads the municipality as it is now, without the default just proposed. With no rates
    // at all, each item gets its own proposal, and the repeated ones are removed on applying.
    const atual = issDoItem(municipio, um.item)
    if (mesmaAliquota(atual, um.pct)) continue
    propostas.push({
      ...proposta(um),
      id: `aliquota:${comum.ibge}:${um.item}`,
      tipo: 'aliquota-do-item',
      itemLc116: um.item,
      rotulo: `${comum.municipio} — ISS do item ${um.item}`,
      antes: atual === null ? '—' : percentualEmTexto(atual),
    })
  }
  return propostas
}

function propostasDePrazo({ municipio, daBase, comum }: Confronto): PropostaDaBase[] {
  const atual = municipio.prazoCancelamentoDias ?? null
  const dias = daBase.prazoCancelamentoDias
  // A base deadline of 0 days is still proposed; only undefined means the base doesn't know it.
  if (dias === undefined || dias === atual) return []
  return [
    {
      ...comum,
      id: `prazo:${comum.ibge}`,
      tipo: 'prazo',
      rotulo: `${comum.municipio} — prazo para cancelar sem análise fiscal`,
      antes: atual === null ? 'não sei' : `${atual} dias`,
      depois: `${dias} dias`,
      valor: dias,
      verificado: daBase.prazoVerificado === true,
      fonte: fonteDoPrazo(daBase),
    },
  ]
}

export function propostasDaBaseFiscal(config: ServicosFiscais, base = BASE_MUNICIPAL): PropostaDaBase[] {
  // Switched-off services, suggestions and services without a six-digit national code aren't
  // compared.
  const emUso = config.servicos.filter(um => um.ativo !== false && !um.sugestao && um.cTribNac?.length === 6)
  return config.municipios.flatMap(municipio => {
    const daBase = municipioNaBase(municipio.ibge, base)
    if (!daBase) return []
    const servicos = emUso.flatMap(servico => {
      const entrada = servicoNaBase(daBase, servico)
      return entrada ? { servico, entrada } : []
    })
    const confirmadoPorGente = confirmacaoDoMunicipio(config.confirmacoes, municipio) !== null
    const comum = { ibge: municipio.ibge, municipio: `${daBase.nome}/RJ`, confirmadoPorGente }
    const confronto = { config, municipio, daBase, servicos, comum }
    return [...propostasDeCodigo(confronto), ...propostasDeAliquota(confronto), ...propostasDePrazo(confronto)]
  })
}

function tirarItensIguaisAoPadrao(municipio: MunicipioFiscal) {
  const diferentes = Object.entries(municipio.issPorItem ?? {}).filter(
    ([, pct]) => !mesmaAliquota(pct, municipio.issPct),
  )
  if (diferentes.length) municipio.issPorItem = Object.fromEntries(diferentes)
  else delete municipio.issPorItem
}

export function aplicarPropostasDaBase(config: ServicosFiscais, escolhidas: PropostaDaBase[]): ServicosFiscais {
  // Work happens on a deep copy, so the caller's settings stay as they were.
  const novo = structuredClone(config)
  const comOutraAliquota = new Set<MunicipioFiscal>()
  for (const { tipo, ibge, servicoId, itemLc116, valor } of escolhidas) {
    const servico = novo.servicos.find(um => um.id === servicoId)
    if (tipo === 'codigo-municipal' && servico && ehCodigoMunicipal(valor))
      servico.cTribMunPorMunicipio = { ...servico.cTribMunPorMunicipio, [ibge]: valor }
    const municipio = municipioPorIbge(novo, ibge)
    // A municipal code is a string and is done by this point; the rest need a finite number and a
    // known municipality.
    if (!municipio || typeof valor !== 'number' || !Number.isFinite(valor)) continue
    if (tipo === 'prazo' && Number.isInteger(valor)) municipio.prazoCancelamentoDias = valor
    if (tipo === 'aliquota-padrao') {
      municipio.issPct = valor
      comOutraAliquota.add(municipio)
    }
    if (tipo === 'aliquota-do-item' && itemLc116) {
      municipio.issPorItem = { ...municipio.issPorItem, [itemLc116]: valor }
      comOutraAliquota.add(municipio)
    }
  }
  // This waits for the end of the loop because the default may come after the items it makes
  // redundant. With default 2, items 11.02 at 5 and 11.03 at 2 leave just 11.02.
  comOutraAliquota.forEach(tirarItensIguaisAoPadrao)
  return marcarOQueFaltaConfirmar(novo)
}

function preencheLacuna(config: ServicosFiscais, { tipo, ibge, antes }: PropostaDaBase): boolean {
  // The display text doubles as the sign of an empty code, so both places must use SEM_CODIGO.
  if (tipo === 'codigo-municipal') return antes === SEM_CODIGO
  const municipio = municipioPorIbge(config, ibge)
  // Both kinds of rate are judged by the municipality's default: with 3% typed there, a 5% for
  // item 7.10 stays a proposal.
  return ((tipo === 'prazo' ? municipio?.prazoCancelamentoDias : municipio?.issPct) ?? null) === null
}

/** Só o que está vazio, e em item que ninguém confirmou. */
export function preencherPelaBase(
  config: ServicosFiscais,
  base = BASE_MUNICIPAL,
): { catalogo: ServicosFiscais; preenchido: PropostaDaBase[] } {
  const preenchido = propostasDaBaseFiscal(config, base).filter(
    proposta => !proposta.confirmadoPorGente && preencheLacuna(config, proposta),
  )
  // With nothing to fill, the same object is returned, neither copied nor marked again.
  return { catalogo: preenchido.length ? aplicarPropostasDaBase(config, preenchido) : config, preenchido }
}
