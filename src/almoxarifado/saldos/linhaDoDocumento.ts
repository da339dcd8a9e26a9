import { type Dia, somarDias } from '@/data/calendario/dias'
import type {
  ItemDoAlmoxarifado,
  LinhaDoDocumento,
  LinhaParaGravar,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { emMilesimos } from './quantidades'
import { DIAS_DO_EMPRESTIMO } from './vocabulario'

/** O que o item era no momento: a ficha de EPI tem de dizer o CA com que se entregou. */
export function linhaDoDocumento(
  tipo: TipoDeMovimentoDoAlmoxarifado,
  linha: LinhaParaGravar,
  item: ItemDoAlmoxarifado,
  dia: Dia,
): LinhaDoDocumento {
  const { nome, categoria = 'outros', natureza = 'consumo', unidade = 'un', fotos, epi, devolucaoDias } = item
  const [foto] = fotos ?? []
  const prazo = devolucaoDias && devolucaoDias > 0 ? devolucaoDias : DIAS_DO_EMPRESTIMO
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
      devolverAte: natureza === 'emprestimo' ? (linha.devolverAte ?? somarDias(dia, prazo)) : null,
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
