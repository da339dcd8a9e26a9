import type { Transacao } from '@nuvem/servidor/banco'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { QuemTem } from '../saldos/posse'
import type { DocumentoDoAlmoxarifado, ItemDoAlmoxarifado, LinhaDoDocumento } from '../tiposDoMaterial'

const NA_FICHA = ['epi', 'uniforme'] as const

/**
 * O item pode ter sido entregue antes de alguém dizer que é uniforme, como o que veio do estoque antigo: tem de voltar como os
 * outros. Só o emprestado tem dia para isso. Da ficha de EPI, que prova o que se entregou, nada sai.
 */
function comoSeCobraHoje(linha: LinhaDoDocumento, item: ItemDoAlmoxarifado | undefined): LinhaDoDocumento {
  if (!item) return linha
  const { natureza = 'consumo', categoria } = item
  const naFicha = NA_FICHA.find(uma => uma === linha.categoria || uma === categoria)
  const devolverAte = natureza === 'emprestimo' ? linha.devolverAte : null
  return { ...linha, natureza, devolverAte, ...(naFicha && { categoria: naFicha }) }
}

/** Tudo o que uma pessoa ou um posto já recebeu e devolveu. */
export async function documentosDeQuemTem(
  t: Pick<Transacao, 'buscar' | 'ler'>,
  raiz: string,
  { tipo, id }: QuemTem,
): Promise<DocumentoDoAlmoxarifado[]> {
  const campo = tipo === 'pessoa' ? 'destino.funcionarioId' : 'destino.postoId'
  const achados = await t.buscar<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos`, {
    filtros: [[campo, '==', id]],
  })
  // O posto de uma pessoa também está no destino dela.
  const documentos = achados.filter(({ destino }) => destino?.tipo === tipo)
  const itemIds = new Set(documentos.flatMap(({ linhas }) => linhas.map(({ itemId }) => itemId)))
  const lidos = await Promise.all(
    Array.from(itemIds, itemId => t.ler<ItemDoAlmoxarifado>(`${raiz}/almox_itens/${itemId}`)),
  )
  const itens = mapaPorId(lidos.filter(item => !!item))
  return documentos.map(documento => ({
    ...documento,
    linhas: documento.linhas.map(linha => comoSeCobraHoje(linha, itens.get(linha.itemId))),
  }))
}
