import { type Dia, somarDias } from '@/data/calendario/dias'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado, LinhaDoDocumento, LinhaParaGravar } from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'
import { DIAS_DO_EMPRESTIMO } from './vocabulario'

/** O que o item era no momento: a ficha de EPI tem de dizer o CA com que se entregou. */
export function linhaDoDocumento(
  { tipo, destino }: Pick<DocumentoDoAlmoxarifado, 'tipo' | 'destino'>,
  linha: LinhaParaGravar,
  item: ItemDoAlmoxarifado,
  dia: Dia,
): LinhaDoDocumento {
  const { nome, categoria = 'outros', natureza = 'consumo', unidade = 'un', fotos, epi, devolucaoDias } = item
  const [foto] = fotos ?? []
  const prazo = devolucaoDias && devolucaoDias > 0 ? devolucaoDias : DIAS_DO_EMPRESTIMO
  // O rádio de um posto fica lá, a não ser que se diga até quando.
  const volta = destino?.tipo === 'pessoa' ? somarDias(dia, prazo) : null
  return {
    itemId: item.id,
    nome,
    categoria,
    natureza,
    unidade,
    ...(foto && { foto }),
    tamanho: linha.tamanho || null,
    quantidade: emMilesimos(linha.quantidade),
    ...(tipo === 'entrada' && {
      custoUnitarioCentavos: linha.custoUnitarioCentavos ?? null,
      lote: linha.lote ?? null,
      validadeLote: linha.validadeLote ?? null,
    }),
    ...(tipo === 'saida' && {
      devolverAte: natureza === 'emprestimo' ? (linha.devolverAte ?? volta) : null,
      ...(epi && {
        ca: epi.ca,
        caValidade: epi.caValidade,
        caConsultadoEm: epi.caConsultadoEm,
        vidaUtilDias: epi.vidaUtilDias,
      }),
    }),
    ...(tipo === 'devolucao' && { estado: linha.estado ?? 'bom' }),
  }
}
