/*
 * Tells whether a confirmation given by a person still covers what is configured now. The content
 * of a service, a municipality or the IBS/CBS settings is turned into a JSON signature, and the
 * stored confirmation counts only while its own signature is identical. Editing a signed field
 * therefore withdraws the confirmation, and putting the old value back restores it. The signatures
 * are positional, so adding, removing or reordering a field here invalidates the confirmations
 * already stored.
 */
import type { ConfigDoIbsCbs, ConfirmacaoFiscal, MunicipioFiscal, ServicoFiscal, ServicosFiscais } from './tipos'

type Confirmacoes = ServicosFiscais['confirmacoes']

// A ordem das chaves de um mapa não sobrevive à gravação.
const emOrdem = (mapa: object = {}) => Object.entries(mapa).sort(([a], [b]) => (a < b ? -1 : 1))

/**
 * A null or missing field signs as '', so clearing an already absent field keeps the confirmation.
 * The observacao text is not signed and can change freely.
 */
export const assinaturaDoServico = (servico: ServicoFiscal): string =>
  JSON.stringify([
    ...[
      servico.nome,
      servico.itemLc116,
      servico.cTribNac,
      servico.nbs,
      servico.descricaoPadrao,
      servico.incidencia,
      servico.cIndOp,
      servico.cClassTrib,
      servico.tipoServicoReinf,
    ].map(campo => campo ?? ''),
    emOrdem(servico.cTribMunPorMunicipio),
  ])

/**
 * JSON writes undefined inside an array as null, so a missing issPct and a null one sign alike,
 * while 0 signs differently.
 */
export const assinaturaDoMunicipio = (municipio: MunicipioFiscal): string =>
  JSON.stringify([
    municipio.ibge,
    municipio.nome,
    municipio.uf,
    municipio.issPct,
    emOrdem(municipio.issPorItem),
    municipio.prazoCancelamentoDias,
  ])

export const assinaturaDoIbsCbs = (config: ConfigDoIbsCbs): string =>
  JSON.stringify([
    config.ligado,
    config.cbsPct,
    config.ibsUfPct,
    config.ibsMunPct,
    config.cbsPct2027,
    config.cstPadrao,
    config.cClassTribPadrao,
    config.cIndOpPadrao,
  ])

/**
 * With no confirmation stored, undefined never equals the signature string, so the result is null.
 */
const seAindaVale = (confirmacao: ConfirmacaoFiscal | undefined, assinatura: string) =>
  confirmacao?.assinatura === assinatura ? confirmacao : null

export const confirmacaoDoServico = (confirmacoes: Confirmacoes, servico: ServicoFiscal): ConfirmacaoFiscal | null =>
  seAindaVale(confirmacoes[`servico:${servico.id}`], assinaturaDoServico(servico))

export const confirmacaoDoMunicipio = (
  confirmacoes: Confirmacoes,
  municipio: MunicipioFiscal,
): ConfirmacaoFiscal | null =>
  seAindaVale(confirmacoes[`municipio:${municipio.ibge}`], assinaturaDoMunicipio(municipio))

/** A marca gravada nunca decide: vale a confirmação que bate com o conteúdo de agora. */
export function marcarOQueFaltaConfirmar(config: ServicosFiscais): ServicosFiscais {
  const { confirmacoes, ibscbs } = config
  return {
    ...config,
    ibscbs: { ...ibscbs, aConfirmar: !seAindaVale(confirmacoes.ibscbs, assinaturaDoIbsCbs(ibscbs)) },
    servicos: config.servicos.map(servico => ({
      ...servico,
      aConfirmar: !confirmacaoDoServico(confirmacoes, servico),
    })),
    municipios: config.municipios.map(municipio => {
      // The out-of-range approval is read from a confirmation that still matches; once the rate
      // changes it falls back to false and must be given again.
      const confirmacao = confirmacaoDoMunicipio(confirmacoes, municipio)
      return { ...municipio, aConfirmar: !confirmacao, foraDaFaixaConfirmada: confirmacao?.foraDaFaixa ?? false }
    }),
  }
}
