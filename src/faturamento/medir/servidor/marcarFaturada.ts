/*
 * Marks a measurement as billed through the emission's `t`, ties it to the generated invoice and
 * adds a trail entry through the same `t`.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { MesaDaEmissao } from '../../emitir/servidor/mesa'
import type { Medicao } from '../tipos'

/** A medição que esta fatura cobra já não espera por outra. */
export function marcarFaturada(
  { t, ator, raiz }: Pick<MesaDaEmissao, 't' | 'ator' | 'raiz'>,
  medicao: Pick<Medicao, 'id' | 'status'>,
  faturaGeradaId: string,
  mudancas: PartesDe<'medicoes'>,
): void {
  const faturada = { status: 'Faturada', faturaGeradaId }
  // Spread second, `mudancas` wins over the two fixed fields; `atualizadoEm` comes last and wins
  // over both.
  t.atualizar(`${raiz}/medicoes/${medicao.id}`, { ...faturada, ...mudancas, atualizadoEm: new Date() })
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'medicoes',
    docId: medicao.id,
    antes: { status: medicao.status },
    depois: faturada,
  })
}
