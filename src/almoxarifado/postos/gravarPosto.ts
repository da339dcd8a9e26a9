import { addItem, criarComId, updateItem } from '@/data/gravacao/itens'
import { novoDocumento } from '@/data/leituras/referencias'
import type { BemPrevisto, Posto } from '@/escalas/tipos'
import type { AutorDoEvento } from '../bens/montarEvento'
import { ehMaterialDeConsumo, nomeOficialDoTipo, normalizarTipo } from '../bens/nomesDeTipo'
import type { ItemDoPapel, PapelDeDesmobilizacao, PromessaDeFalta } from '../tipos'
import { papeisQueValem, proximaVersaoDoPapel, registroDoPapel } from './papeisDoPosto'

// O que se espera no posto

export interface LinhaDoEditor extends BemPrevisto {
  id: string
}

export interface EditorDoPrevisto {
  postoId: string
  linhas: readonly LinhaDoEditor[]
}

export const OUTRO_POSTO = 'O previsto aberto é de outro posto. Abra o editor de novo.'

/** As linhas que valem, com o nome que a casa dá a cada tipo. */
export const linhasDoPrevisto = (
  linhas: readonly LinhaDoEditor[],
  { nomes, consumo }: { nomes: readonly string[]; consumo: readonly string[] | null },
): BemPrevisto[] =>
  linhas.flatMap(({ id: _, periodo, ...linha }) => {
    const categoria = nomeOficialDoTipo(linha.categoria, nomes)
    const quantidade = Math.max(0, Number(linha.quantidade) || 0)
    if (!categoria || !quantidade) return []
    return [
      {
        ...linha,
        categoria,
        quantidade,
        ...(ehMaterialDeConsumo(categoria, consumo) && { periodo: periodo ?? 'mes' }),
      },
    ]
  })

export const salvarPrevistoDoPosto = (posto: Pick<Posto, 'id'>, previstoBens: readonly BemPrevisto[]): Promise<void> =>
  updateItem('postos', posto.id, { previstoBens })

// O que falta nele

export interface ExplicacaoDaFalta
  extends Pick<PromessaDeFalta, 'quantidade' | 'motivo' | 'detalhe' | 'prazo' | 'renovadaDe' | 'adiamentos'> {}

/** A que se adia deixa de contar quando a nova começa. */
export async function gravarPromessa(
  postoId: string,
  categoria: string,
  explicacao: ExplicacaoDaFalta,
  autor: AutorDoEvento | null,
): Promise<void> {
  const { renovadaDe } = explicacao
  await Promise.all([
    addItem('ativos_faltas', {
      ...explicacao,
      ...{ postoId, categoria },
      chave: normalizarTipo(categoria),
      situacao: 'aberta',
      porNome: autor?.nome ?? '',
    } satisfies Omit<PromessaDeFalta, 'id'>),
    renovadaDe && updateItem('ativos_faltas', renovadaDe, { situacao: 'renovada' }),
  ])
}

export const encerrarPromessa = ({ id }: PromessaDeFalta): Promise<void> =>
  updateItem('ativos_faltas', id, { situacao: 'encerrada' })

// Os papéis

interface PedidoDoPapel extends Pick<PapelDeDesmobilizacao, 'tipo' | 'dataPrevista' | 'responsavel'> {
  posto: Pick<Posto, 'id' | 'nome' | 'clienteId'>
  clienteNome: string | null
  itens: ItemDoPapel[]
  /** Os que o posto já tem. */
  papeis: readonly PapelDeDesmobilizacao[]
  autor: AutorDoEvento | null
}

/** Grava o papel antes de o mostrar: o que se assina é o que ficou guardado. */
export async function emitirPapel(pedido: PedidoDoPapel): Promise<PapelDeDesmobilizacao> {
  const { tipo, posto, clienteNome, itens, papeis, autor, dataPrevista, responsavel } = pedido
  const { id: novoId } = novoDocumento('patrimonio_papeis')
  const [ultimo] = papeisQueValem(papeis, posto.id, tipo).toSorted((a, b) => b.versao - a.versao)
  const papel = registroDoPapel({
    ...{ id: novoId, tipo, itens, clienteNome, dataPrevista, responsavel },
    ...{ postoId: posto.id, postoNome: posto.nome, clienteId: posto.clienteId || null },
    versao: proximaVersaoDoPapel(papeis, posto.id, tipo),
    substituiId: ultimo?.id,
    agoraMs: Date.now(),
    ...{ porUid: autor?.uid ?? '', porNome: autor?.nome ?? '' },
  })
  const { id, ...dados } = papel
  await criarComId('patrimonio_papeis', id, dados)
  return papel
}
