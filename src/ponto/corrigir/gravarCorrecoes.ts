import { apagarCampo } from '@nuvem/cliente/banco'
import { novoId } from '@nuvem/comum/caminhos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { chaveDoTipo } from '@/escalas/batidas/tiposDeBatida'
import type { Batida, TipoDeBatida } from '../tipos'
import type { Correcao } from './correcaoDoDia'

/** O dia que se corrige, e as batidas que se viam nele. */
export interface DiaCorrigido {
  dia: Dia
  batidas: readonly Batida[]
}

/** Duas pessoas que digitam a mesma batida ao mesmo tempo gravam no mesmo lugar: fica a última, e não duas saídas num dia só. */
function idDaDigitada(funcionarioId: string, tipo: TipoDeBatida, { dia, batidas }: DiaCorrigido): string {
  const id = [funcionarioId, dia, chaveDoTipo(tipo).replace(/\W/g, '')].join('_')
  return batidas.some(batida => batida.id === id) ? novoId() : id
}

/** O dia muda inteiro, ou não muda. */
export function gravarCorrecoes(
  pessoa: { id: string; nome?: string },
  correcoes: readonly Correcao[],
  lancadoPor: string,
  doDia: DiaCorrigido,
): Promise<void> {
  const manual = { metodo: 'manual', lancadoPor }
  const dela = { funcionarioId: pessoa.id, funcionarioNome: pessoa.nome ?? '' }
  function item(correcao: Correcao): Omit<ItemDoLote, 'name'> {
    if (correcao.acao === 'criar')
      return {
        id: idDaDigitada(pessoa.id, correcao.tipo, doDia),
        criar: true,
        data: { ...dela, ...manual, tipo: correcao.tipo, data: correcao.data },
      }
    const { id } = correcao
    // Corrigida, a importada deixa de ser do lote: desfazê-lo não a leva.
    if (correcao.acao === 'mover')
      return { id, atualizar: true, data: { ...manual, data: correcao.data, loteImportacaoId: apagarCampo() } }
    if (correcao.acao === 'apagar') return { id, apagar: true, data: {} }
    return { id, atualizar: true, data: { desconsiderada: { por: lancadoPor, em: agoraEmISO() } } }
  }
  return gravarEmLote(correcoes.map(correcao => ({ name: 'pontos', ...item(correcao) })))
}
