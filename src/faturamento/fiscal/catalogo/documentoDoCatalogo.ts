/*
 * Turns an edited catalogue into the document to be stored, and works out from that same shape
 * what can be signed, what changed and what goes into the history. documentoDoCatalogo comes
 * first: itensDoCatalogo and resumoDaAlteracao take its result, so signatures and comparisons use
 * normalised content. The checks on municipal codes and ISS rates work on the catalogue entries
 * themselves.
 */
import { iguais } from '@nuvem/comum/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { BASE_MUNICIPAL } from '../baseMunicipal'
import { conferirCodigoMunicipal, issForaDaFaixa } from '../codigos'
import { assinaturaDoIbsCbs, assinaturaDoMunicipio, assinaturaDoServico } from '../confirmacoes'
import { lerServicosFiscais } from '../lerServicosFiscais'
import { municipioPorIbge } from '../municipios'
import { VERSAO_DOS_SERVICOS_FISCAIS } from '../padrao'
import type { MunicipioFiscal, ServicosFiscais } from '../tipos'

const MAIOR_RESUMO = 500

/**
 * Stops at the first code with a problem. It has to run on the catalogue as edited, since the
 * re-reading may drop entries that the person should hear about.
 */
export function problemaNosCodigosMunicipais(config: ServicosFiscais): string | null {
  for (const { nome, cTribMunPorMunicipio = {} } of config.servicos)
    for (const [ibge, codigo] of Object.entries(cTribMunPorMunicipio)) {
      // The reason loses its final period because the sentence below adds one after it.
      const motivo = conferirCodigoMunicipal(codigo)?.replace(/\.$/, '')
      if (motivo) return `${nome} — ${municipioPorIbge(config, ibge)?.nome || ibge}: ${motivo}.`
    }
  return null
}

/** Passa pela mesma leitura de quem vai abri-lo: assinar o texto como foi digitado daria uma confirmação já vencida. */
export function documentoDoCatalogo(editado: ServicosFiscais) {
  const baseFiscalAplicada = BASE_MUNICIPAL.versao
  const { versao, servicos, municipios, ibscbs } = lerServicosFiscais({ ...editado, baseFiscalAplicada })
  // Everything is written as still to confirm, since the confirmed state comes from the separate
  // confirmacoes entries on reading. foraDaFaixaConfirmada is left out for the same reason.
  // Math.max keeps a stored version that is already higher from going down.
  return {
    versao: Math.max(versao, VERSAO_DOS_SERVICOS_FISCAIS),
    baseFiscalAplicada,
    servicos: servicos.map(servico => ({ ...servico, aConfirmar: true })),
    municipios: municipios.map(({ foraDaFaixaConfirmada: _, ...municipio }) => ({ ...municipio, aConfirmar: true })),
    ibscbs: { ...ibscbs, aConfirmar: true },
  }
}

export type DocumentoDoCatalogo = ReturnType<typeof documentoDoCatalogo>

/** O que se pode confirmar, pela chave da confirmação. */
export const itensDoCatalogo = ({ servicos, municipios, ibscbs }: DocumentoDoCatalogo) =>
  new Map<string, { assinatura: string; municipio?: MunicipioFiscal }>([
    ['ibscbs', { assinatura: assinaturaDoIbsCbs(ibscbs) }],
    ...servicos.map(um => [`servico:${um.id}`, { assinatura: assinaturaDoServico(um) }] as const),
    ...municipios.map(
      um => [`municipio:${um.ibge}`, { assinatura: assinaturaDoMunicipio(um), municipio: um }] as const,
    ),
  ])

/**
 * Returns the first offending rate, the general one before those per item. With a range of 2 to 5,
 * issPct 3 and { '11.02': 9 } give 9. Null means none was found, and 0 is a real result.
 */
export const aliquotaForaDaFaixa = (municipio: MunicipioFiscal, dia: Dia, baseLegal: BaseParaCalculo): number | null =>
  [municipio.issPct, ...Object.values(municipio.issPorItem ?? {})].find(pct => issForaDaFaixa(pct, dia, baseLegal)) ??
  null

export function resumoDaAlteracao(
  lido: ServicosFiscais,
  documento: DocumentoDoCatalogo,
  marcas: [string, boolean][],
): string {
  const correcoes = lido.correcoesDaBase?.length
  // The stored side goes through the same normalisation, so differences of form alone don't count
  // as an edit.
  const partes = [
    !iguais(documentoDoCatalogo(lido), documento) && 'editou serviços/municípios/IBS-CBS',
    correcoes && `gravou ${correcoes} correção(ões) da base fiscal`,
    ...marcas.map(([chave, marcada]) => `${marcada ? 'confirmou' : 'desconfirmou'} ${chave}`),
  ]
  // With no parts to join, the empty text falls back to 'salvou'.
  return partes.filter(Boolean).join('; ').slice(0, MAIOR_RESUMO) || 'salvou'
}
