import type { Funcionario } from '@/cadastro/tipos'
import { partesDasPessoas } from '@/data/trabalho/repartir'
import { type BaseDoPedido, montarBaseDoPedido } from './baseDoPedido'

/** O que a conta de algumas pessoas lê. São só dados: passam para outra linha de trabalho, que volta a montar a base. */
export type ParteDaBase = Pick<BaseDoPedido, 'registros' | 'hoje' | 'baseLegal'>

export const repartirBase = (
  { registros, hoje, baseLegal }: BaseDoPedido,
  pessoas: readonly Funcionario[],
  quantas: number,
): ParteDaBase[] =>
  partesDasPessoas(pessoas, quantas)
    .repartirRegistros(registros)
    .map(daParte => ({ registros: daParte, hoje, baseLegal }))

export const abrirParte = ({ registros, hoje, baseLegal }: ParteDaBase): BaseDoPedido =>
  montarBaseDoPedido(registros, hoje, baseLegal)
