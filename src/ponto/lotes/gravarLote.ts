/*
 * Sends batches of time records to the server functions that write and undo them. An import goes
 * in consecutive slices under one batch id, and an undo repeats its call until the server says
 * nothing is left. Both report progress through an optional callback.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import type { Acompanhamento } from '@/data/trabalho/emFatias'
import type { BatidaDoLote } from './importar/batidaImportada'
import { BATIDAS_POR_PEDIDO } from './resumoDoLote'
import type { ArquivoDoLote, LoteDePonto, PessoaDoLote } from './tipos'

const SEM_PRESSA = { prazoMs: 10 * 60_000 }

const gravar = noServidor<typeof import('./servidor/gravarLoteDePonto.funcao')>('gravarLoteDePonto', SEM_PRESSA)
const desfazer = noServidor<typeof import('./servidor/desfazerLoteDePonto.funcao')>('desfazerLoteDePonto', SEM_PRESSA)

/** Quem grava, e quando, o servidor é que diz. */
type Pedido = Pick<LoteDePonto, 'inicio' | 'fim' | 'motivo' | 'filtro' | 'previstos'>

export const gravarLoteExterno = (pedido: Pedido & { pessoas: (PessoaDoLote & { escalaIds: string[] })[] }) =>
  gravar({ ...pedido, tipo: 'externo', loteId: novoId() })

interface Importacao extends Pedido {
  pessoas: readonly (Required<PessoaDoLote> & { jaImportadas?: number })[]
  arquivo: ArquivoDoLote
  batidas: readonly BatidaDoLote[]
}

export async function gravarBatidasImportadas(
  { batidas, ...pedido }: Importacao,
  aoAvancar?: Acompanhamento['aoAvancar'],
) {
  // Picks four fields, so whatever else the caller's objects carry is not sent again with each
  // slice.
  const pessoas = pedido.pessoas.map(({ funcionarioId, dias, batidas, jaImportadas }) => ({
    funcionarioId,
    dias,
    batidas,
    jaImportadas,
  }))
  // The first id is made here, and later slices use the one the server answered with, so they join
  // the same batch. With no punches nothing is sent, and this value is returned with 0 written.
  let feito = { loteId: novoId(), gravados: 0 }
  for (let i = 0; i < batidas.length; i += BATIDAS_POR_PEDIDO) {
    aoAvancar?.({ feitos: i, total: batidas.length })
    const fatia = batidas.slice(i, i + BATIDAS_POR_PEDIDO)
    feito = await gravar({ ...pedido, tipo: 'importacao', loteId: feito.loteId, pessoas, batidas: fatia })
  }
  return feito
}

export async function desfazerLoteDePonto(loteId: string, motivo: string, aoAvancar?: Acompanhamento['aoAvancar']) {
  const avisos: string[] = []
  aoAvancar?.({ feitos: 0, total: 0 })
  // The total is rebuilt at each step from what is done plus what remains: 400 undone with 600
  // left shows 400 of 1000. The loop ends when `faltam` is zero.
  for (let feitos = 0; ; ) {
    const passo = await desfazer({ loteId, motivo })
    avisos.push(...passo.avisos)
    feitos += passo.feitas
    if (!passo.faltam) return { avisos }
    aoAvancar?.({ feitos, total: feitos + passo.faltam })
  }
}
