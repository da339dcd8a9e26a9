/*
 * Puts an event into words for the timeline: title, signed term, proof and details. Each helper
 * depends only on the event it gets and returns '' when there is nothing to say, except the title,
 * which falls back to the label of the type. The module also builds the starting data for a
 * duplicate asset.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { rotuloDoMotivoDaBaixa, rotulosDosEventosDoAtivo } from '../../bens/vocabulario'
import { fraseDoRostoNoPapel } from '../../saldos/comprovacao'
import type { Ativo, EventoDoAtivo } from '../../tipos'

const OCORRENCIAS: Readonly<Record<string, string>> = { extravio: 'Extravio', preventiva: 'Preventiva' }

/**
 * An occurrence with an unknown or missing motive keeps the general label.
 */
export const tituloDoEvento = ({ tipo, motivo }: Pick<EventoDoAtivo, 'tipo' | 'motivo'>): string =>
  (tipo === 'ocorrencia' && OCORRENCIAS[motivo ?? '']) || rotulosDosEventosDoAtivo[tipo]

/**
 * The drawing wins over the face. The face counts only when the event says it was signed that way
 * and the result was 'confere'.
 */
export function termoDoEvento({ assinaturaDataUrl, assinadoPeloRosto, confirmacaoFacial }: EventoDoAtivo): string {
  if (assinaturaDataUrl) return ' · termo assinado'
  return assinadoPeloRosto && confirmacaoFacial?.resultado === 'confere' ? ' · termo confirmado pelo rosto' : ''
}

export function provaDoEvento({ confirmacaoFacial, fotoComprovacao: foto, assinaturaDataUrl }: EventoDoAtivo): string {
  if (!confirmacaoFacial && !foto) return ''
  const temFoto = !!foto?.caminho
  const frase = confirmacaoFacial
    ? fraseDoRostoNoPapel(confirmacaoFacial, { temFoto, temDesenho: !!assinaturaDataUrl })
    : temFoto
      ? 'Foto de comprovação tirada no momento.'
      : ''
  // The reason for a missing photo is added only when there is no photo. With no face sentence
  // before it, trim removes the leading space.
  return (frase + (!temFoto && foto?.motivo ? ` Sem foto: ${foto.motivo}.` : '')).trim()
}

/**
 * Empty parts vanish with their separator, and so does a value of 0. With only a destination the
 * first part is its name, without an arrow.
 */
export function detalheDoEvento(evento: EventoDoAtivo): string {
  const { tipo, origem, destino, motivo, valorCentavos, observacao } = evento
  return [
    [origem?.nome, destino?.nome].filter(Boolean).join(' → '),
    tipo === 'baixa' && rotuloDoMotivoDaBaixa(motivo),
    !!valorCentavos && formatarCentavos(valorCentavos),
    observacao,
  ]
    .filter(Boolean)
    .join(' · ')
}

/** Um bem igual: o que é só deste (série, linha, seguro, lugar, fotos) fica de fora. */
export const copiaParaOutroBem = (ativo: Ativo): Ativo => ({
  id: '',
  patrimonio: '',
  categoria: ativo.categoria,
  marca: ativo.marca ?? '',
  modelo: ativo.modelo,
  dataAquisicao: ativo.dataAquisicao,
  valorAquisicaoCentavos: ativo.valorAquisicaoCentavos ?? 0,
  notaFiscal: ativo.notaFiscal,
  fornecedor: ativo.fornecedor,
  garantiaAte: ativo.garantiaAte,
  propriedade: ativo.propriedade ?? 'empresa',
  clienteProprietarioId: ativo.clienteProprietarioId,
  locador: ativo.locador,
  criticidade: ativo.criticidade ?? 'B',
  preventivaCadaDias: ativo.preventivaCadaDias ?? 0,
})
