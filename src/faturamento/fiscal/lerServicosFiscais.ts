/*
 * Rebuilds the fiscal settings from a saved document of unknown shape, then brings an older
 * catalog up to the municipal base. Small readers normalize each part into text, digits or
 * numbers, and lerServicosFiscais assembles them. If the base is newer than the version recorded
 * in the document, the services are corrected first, then marked for confirmation, and for the
 * oldest versions the gaps are filled in. What changed is returned as text in correcoesDaBase.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { soDigitos } from '@/data/texto/basico'
import { BASE_MUNICIPAL, CAMPOS_COMPARADOS } from './baseMunicipal'
import { ehCodigoMunicipal } from './codigos'
import { confirmacaoDoServico, marcarOQueFaltaConfirmar } from './confirmacoes'
import { corrigirCatalogoPelaBase } from './corrigirCatalogo'
import {
  IBS_CBS_PADRAO,
  MUNICIPIOS_PADRAO,
  REGIMES_DA_NOTA,
  servicosFiscaisPadrao,
  VERSAO_DOS_SERVICOS_FISCAIS,
} from './padrao'
import { preencherPelaBase } from './propostasDaBase'
import type { ConfigDoIbsCbs, MunicipioFiscal, ServicoFiscal, ServicosFiscais } from './tipos'

type Gravado = Record<string, unknown>

const texto = (valor: unknown) => (typeof valor === 'string' || typeof valor === 'number' ? String(valor).trim() : '')
const digitos = (valor: unknown) => soDigitos(texto(valor))

function numero(valor: unknown): number | null {
  // Number('') would be 0, so empty text is turned into NaN and ends up null: a blank rate isn't a
  // zero rate. "2,5" reads as 2.5.
  const lido = Number(texto(valor).replace(',', '.') || Number.NaN)
  return Number.isFinite(lido) ? lido : null
}

/**
 * The default replaces only something that isn't a list. A saved empty list stays empty, and
 * records without a text key are dropped one by one.
 */
const registrosCom = (chave: string, lista: unknown, padrao: readonly object[]): Gravado[] =>
  (Array.isArray(lista) ? lista : padrao).map(comoMapa).filter(um => typeof um[chave] === 'string')

/**
 * The municipal codes are taken out of the spread so that, when none is valid, the raw map doesn't
 * slip back into the result.
 */
function lerServico({ cTribMunPorMunicipio, ...gravado }: Gravado): ServicoFiscal {
  const codigos = Object.entries(comoMapa(cTribMunPorMunicipio))
    .map(([ibge, codigo]) => [digitos(ibge), digitos(codigo)] as const)
    .filter(([ibge, codigo]) => ibge.length === 7 && ehCodigoMunicipal(codigo))
  // Only fields present in the record are converted; a missing one isn't created as ''.
  const textos = CAMPOS_COMPARADOS.filter(campo => campo in gravado).map(campo => [campo, texto(gravado[campo])])
  return {
    ...gravado,
    ...Object.fromEntries(textos),
    id: gravado.id,
    nome: texto(gravado.nome),
    itemLc116: texto(gravado.itemLc116),
    cTribNac: digitos(gravado.cTribNac),
    nbs: digitos(gravado.nbs),
    ...(codigos.length > 0 && { cTribMunPorMunicipio: Object.fromEntries(codigos) }),
  }
}

function lerMunicipio(gravado: Gravado): MunicipioFiscal {
  const prazo = numero(gravado.prazoCancelamentoDias)
  const porItem = Object.entries(comoMapa(gravado.issPorItem)).flatMap(([item, valor]) => {
    const pct = numero(valor)
    // An unreadable rate loses its entry, so the item falls back to the municipality's default; a
    // 0 is kept.
    return pct === null ? [] : [[item, pct] as const]
  })
  return {
    ibge: digitos(gravado.ibge),
    nome: texto(gravado.nome),
    uf: texto(gravado.uf).toUpperCase(),
    issPct: numero(gravado.issPct),
    prazoCancelamentoDias: prazo !== null && Number.isInteger(prazo) && prazo >= 0 ? prazo : null,
    ...(porItem.length > 0 && { issPorItem: Object.fromEntries(porItem) }),
  }
}

function lerIbsCbs(gravado: Gravado): ConfigDoIbsCbs {
  const padrao = IBS_CBS_PADRAO
  // Numbers fall back to the default when unreadable, but the codes do so only when null or
  // missing: a saved '' stays ''. Anything other than a true boolean in ligado switches it off.
  return {
    ...padrao,
    ligado: (gravado.ligado ?? padrao.ligado) === true,
    cbsPct: numero(gravado.cbsPct) ?? padrao.cbsPct,
    ibsUfPct: numero(gravado.ibsUfPct) ?? padrao.ibsUfPct,
    ibsMunPct: numero(gravado.ibsMunPct) ?? padrao.ibsMunPct,
    ...(typeof gravado.cbsPct2027 === 'number' && { cbsPct2027: gravado.cbsPct2027 }),
    cstPadrao: digitos(gravado.cstPadrao ?? padrao.cstPadrao),
    cClassTribPadrao: digitos(gravado.cClassTribPadrao ?? padrao.cClassTribPadrao),
    cIndOpPadrao: digitos(gravado.cIndOpPadrao ?? padrao.cIndOpPadrao),
  }
}

const lerConfirmacoes = (gravadas: Gravado): ServicosFiscais['confirmacoes'] =>
  Object.fromEntries(
    Object.entries(gravadas).flatMap(([chave, valor]) => {
      const { por, porUid, em, assinatura, foraDaFaixa } = comoMapa(valor)
      // Without a signature there is nothing to compare with the content, so the confirmation is
      // discarded.
      if (typeof assinatura !== 'string') return []
      const autoria = { por: texto(por), porUid: texto(porUid), em: texto(em) }
      return [[chave, { ...autoria, assinatura, foraDaFaixa: foraDaFaixa === true }]]
    }),
  )

/** Nunca falha: o que vier ilegível dá lugar ao padrão, parte por parte. */
export function lerServicosFiscais(documento: unknown, base = BASE_MUNICIPAL): ServicosFiscais {
  const gravado = comoMapa(documento)
  const lido: ServicosFiscais = {
    versao: typeof gravado.versao === 'number' ? gravado.versao : VERSAO_DOS_SERVICOS_FISCAIS,
    servicos: registrosCom('id', gravado.servicos, servicosFiscaisPadrao).map(lerServico),
    municipios: registrosCom('ibge', gravado.municipios, MUNICIPIOS_PADRAO).map(lerMunicipio),
    ibscbs: lerIbsCbs(comoMapa(gravado.ibscbs)),
    regimes: REGIMES_DA_NOTA.map(regime => ({ ...regime })),
    confirmacoes: lerConfirmacoes(comoMapa(gravado.confirmacoes)),
    ...(typeof gravado.baseFiscalAplicada === 'number' && { baseFiscalAplicada: gravado.baseFiscalAplicada }),
  }
  const versaoGravada = lido.baseFiscalAplicada ?? 0
  // When servicos wasn't a list, the services already are the current defaults, so there is
  // nothing to correct.
  if (versaoGravada >= base.versao || !Array.isArray(gravado.servicos)) return marcarOQueFaltaConfirmar(lido)

  const confirmado = (servico: ServicoFiscal) => confirmacaoDoServico(lido.confirmacoes, servico) !== null
  const { servicos, correcoes } = corrigirCatalogoPelaBase(lido.servicos, confirmado, versaoGravada, base)
  // Marking comes before filling because preencherPelaBase returns this same object when it finds
  // no gap.
  const corrigido = marcarOQueFaltaConfirmar({ ...lido, servicos })
  const { catalogo, preenchido } =
    versaoGravada < 2 ? preencherPelaBase(corrigido, base) : { catalogo: corrigido, preenchido: [] }
  const correcoesDaBase = [...correcoes, ...preenchido.map(um => `${um.rotulo}: ${um.antes} → ${um.depois}`)]
  return correcoesDaBase.length ? { ...catalogo, correcoesDaBase } : catalogo
}
