import { gravarEdicao } from '@/data/gravacao/edicao'
import { criarComId, updateItem } from '@/data/gravacao/itens'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import type { BemPrevisto, Posto } from '@/escalas/tipos'
import type { AutorDoEvento } from '../bens/montarEvento'
import { ehMaterialDeConsumo, nomeOficialDoTipo, normalizarTipo } from '../bens/nomesDeTipo'
import type { ItemDoPapel, PapelDeDesmobilizacao, PromessaDeFalta } from '../tipos'
import { ehConsumoPrevisto } from './patrimonioPosto'
import { papeisQueValem, proximaVersaoDoPapel, registroDoPapel } from './registroDoPapel'

// O que se espera no posto

export interface LinhaDoEditor extends BemPrevisto {
  id: string
}

export interface EditorDoPrevisto {
  postoId: string
  linhas: readonly LinhaDoEditor[]
}

export const OUTRO_POSTO = 'O previsto aberto é de outro posto. Abra o editor de novo.'

export interface TiposDaCasa {
  nomes: readonly string[]
  consumo: readonly string[] | null
}

/**
 * Quem escreve outro tipo por cima já não fala do material que a proposta previa; se volta ao que lá estava, é dele que fala.
 */
export function comOTipoEscrito(
  { id, periodo }: LinhaDoEditor,
  categoria: string,
  { linhas: aoAbrir }: Pick<EditorDoPrevisto, 'linhas'>,
  consumo: TiposDaCasa['consumo'],
): Pick<LinhaDoEditor, 'categoria' | 'tipoItem' | 'periodo'> {
  const era = aoAbrir.find(linha => linha.id === id)
  if (era && normalizarTipo(era.categoria) === normalizarTipo(categoria))
    return { categoria, tipoItem: era.tipoItem, periodo: periodo ?? era.periodo }
  return { categoria, tipoItem: undefined, periodo: ehMaterialDeConsumo(categoria, consumo) ? periodo : undefined }
}

/** Só o material que se gasta se prevê em partes. */
export const errosDoPrevisto = (linhas: readonly LinhaDoEditor[], { consumo }: Pick<TiposDaCasa, 'consumo'>) =>
  Object.fromEntries(
    linhas.map(linha => [
      `quantidade:${linha.id}`,
      !Number.isInteger(linha.quantidade) && !ehConsumoPrevisto(linha, consumo) && 'Um equipamento não se divide.',
    ]),
  )

/** As linhas que valem, com o nome que a casa dá a cada tipo. */
export const linhasDoPrevisto = (
  linhas: readonly (BemPrevisto & { id?: string })[],
  { nomes, consumo }: TiposDaCasa,
): BemPrevisto[] =>
  linhas.flatMap(({ id: _, periodo, tipoItem, ...linha }) => {
    const categoria = nomeOficialDoTipo(linha.categoria, nomes)
    const quantidade = Math.max(0, Number(linha.quantidade) || 0)
    if (!categoria || !quantidade) return []
    return [
      {
        ...linha,
        categoria,
        quantidade,
        ...(tipoItem && { tipoItem }),
        ...(ehConsumoPrevisto({ categoria, quantidade, periodo, tipoItem }, consumo) && { periodo: periodo ?? 'mes' }),
      },
    ]
  })

/** Se um colega mudou a lista desde que o editor se abriu, nada se grava. */
export function salvarPrevistoDoPosto(
  { postoId, linhas: aoAbrir }: EditorDoPrevisto,
  linhas: readonly LinhaDoEditor[],
  tipos: TiposDaCasa,
): Promise<void> {
  const comoSeGrava = (dele: readonly BemPrevisto[] = []) => ({ previstoBens: linhasDoPrevisto(dele, tipos) })
  return gravarEdicao('postos', postoId, comoSeGrava(aoAbrir), comoSeGrava(linhas), {
    ler: ({ previstoBens }: Posto) => comoSeGrava(previstoBens),
  })
}

// O que falta nele

export interface ExplicacaoDaFalta
  extends Pick<PromessaDeFalta, 'quantidade' | 'motivo' | 'detalhe' | 'prazo' | 'renovadaDe' | 'adiamentos'> {}

/** A que se adia deixa de contar quando a nova começa: se um colega já a adiou, a nova também não entra. */
export function gravarPromessa(
  postoId: string,
  categoria: string,
  explicacao: ExplicacaoDaFalta,
  autor: AutorDoEvento | null,
): Promise<void> {
  const { renovadaDe } = explicacao
  const nova: Omit<PromessaDeFalta, 'id'> = {
    ...explicacao,
    postoId,
    categoria,
    chave: normalizarTipo(categoria),
    situacao: 'aberta',
    porNome: autor?.nome ?? '',
  }
  const name = 'ativos_faltas'
  return gravarEmLote([
    { name, id: novoDocumento(name).id, criar: true, data: nova },
    ...(renovadaDe
      ? [{ name, id: renovadaDe, atualizar: true, data: { situacao: 'renovada' } } satisfies ItemDoLote<typeof name>]
      : []),
  ])
}

export const encerrarPromessa = ({ id }: PromessaDeFalta): Promise<void> =>
  updateItem('ativos_faltas', id, { situacao: 'encerrada' })

// Os papéis

interface PedidoDoPapel extends Pick<PapelDeDesmobilizacao, 'tipo' | 'empresaId' | 'dataPrevista' | 'responsavel'> {
  posto: Pick<Posto, 'id' | 'nome' | 'clienteId'>
  clienteNome: string | null
  itens: ItemDoPapel[]
  /** Os que o posto já tem. */
  papeis: readonly PapelDeDesmobilizacao[]
  autor: AutorDoEvento | null
}

/** Grava o papel antes de o mostrar: o que se assina é o que ficou guardado. */
export async function emitirPapel(pedido: PedidoDoPapel): Promise<PapelDeDesmobilizacao> {
  const { tipo, posto, clienteNome, empresaId, itens, papeis, autor, dataPrevista, responsavel } = pedido
  const { id: novoId } = novoDocumento('patrimonio_papeis')
  const [ultimo] = papeisQueValem(papeis, posto.id, tipo).toSorted((a, b) => b.versao - a.versao)
  const papel = registroDoPapel({
    id: novoId,
    tipo,
    itens,
    clienteNome,
    empresaId,
    dataPrevista,
    responsavel,
    postoId: posto.id,
    postoNome: posto.nome,
    clienteId: posto.clienteId || null,
    versao: proximaVersaoDoPapel(papeis, posto.id, tipo),
    substituiId: ultimo?.id,
    agoraMs: Date.now(),
    porUid: autor?.uid ?? '',
    porNome: autor?.nome ?? '',
  })
  const { id, ...dados } = papel
  await criarComId('patrimonio_papeis', id, dados)
  return papel
}
