import { apagarCampo } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import type { Correcao } from './correcaoDoDia'

/** O dia muda inteiro, ou não muda. */
export function gravarCorrecoes(
  pessoa: { id: string; nome?: string },
  correcoes: readonly Correcao[],
  lancadoPor: string,
): Promise<void> {
  const manual = { metodo: 'manual', lancadoPor }
  const dela = { funcionarioId: pessoa.id, funcionarioNome: pessoa.nome ?? '' }
  function item(correcao: Correcao): Omit<ItemDoLote, 'name'> {
    if (correcao.acao === 'criar')
      return { id: novoId(), criar: true, data: { ...dela, ...manual, tipo: correcao.tipo, data: correcao.data } }
    const { id } = correcao
    // Corrigida, a importada deixa de ser do lote: desfazê-lo não a leva.
    if (correcao.acao === 'mover')
      return { id, atualizar: true, data: { ...manual, data: correcao.data, loteImportacaoId: apagarCampo() } }
    if (correcao.acao === 'apagar') return { id, apagar: true, data: {} }
    return { id, atualizar: true, data: { desconsiderada: { por: lancadoPor, em: agoraEmISO() } } }
  }
  return gravarEmLote(correcoes.map(correcao => ({ name: 'pontos', ...item(correcao) })))
}
