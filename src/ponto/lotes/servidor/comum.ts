import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { conferirMesesFechados } from '@/escalas/zerar/servidor/mesesFechados'
import type { LoteDePonto } from '../tipos'

export const motivo = z.string().trim().min(1).max(300)

/** O trabalho de um pedido: o que sobrar vai noutro, e quem espera vê quanto falta. */
export const PRAZO_DO_PEDIDO_MS = 20_000

const POR_COMMIT = 400

/** Em pedaços que cabem num commit, e que deixam os outros serem atendidos entre um e outro. */
export const emCommits = <T>(itens: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(itens.length / POR_COMMIT) }, (_, i) =>
    itens.slice(i * POR_COMMIT, (i + 1) * POR_COMMIT),
  )

/** Os meses que a empresa de então já pagou. Lidos na transação: um fechamento que entre no meio a faz rodar de novo. */
export async function lerMesesFechados(
  t: Transacao,
  raiz: string,
  { inicio, fim }: Pick<LoteDePonto, 'inicio' | 'fim'>,
) {
  const fechadosDa = await conferirMesesFechados(t, raiz, { inicio, fim }, [], true)
  return (pessoa?: Pick<Funcionario, 'empresaId' | 'empresasAnteriores'>): Mes[] => fechadosDa(pessoa)
}
