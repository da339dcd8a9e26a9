/*
 * Works out a slice of a benefit purchase as a job: it opens the part of the base it receives,
 * calculates the purchase of the people in it for the requested periods, and hands the accounts
 * over in batches. The results leave through `entregar`; the return value is null.
 */
import { type Bancada, trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Mes, Periodo } from '@/data/calendario/dias'
import { fatiar } from '@/data/empresa/fatiar'
import type { Beneficio } from '../../compraDeBeneficio'
import { type ContaDaCompra, compraDaPessoa, soAConta } from '../compraDaPessoa'
import { abrirParte, type ParteDaBase } from '../partesDaBase'

export interface ComprasDaParte {
  parte: ParteDaBase
  competencia: Mes
  beneficio: Beneficio
  /** Nulo, o mês inteiro. */
  periodos: readonly (Periodo | null)[]
}

/** As contas de uma pessoa, uma por período pedido. */
export type ComprasDeUma = [funcionarioId: string, contas: ContaDaCompra[]]

/** Receber muitas de uma vez prenderia a linha que atende a todos. */
const PESSOAS_POR_ENTREGA = 100

export default trabalho(
  async ({ parte, competencia, beneficio, periodos }: ComprasDaParte, { entregar }: Bancada<ComprasDeUma[]>) => {
    const base = abrirParte(parte)
    for (const delas of fatiar(base.funcionarios, PESSOAS_POR_ENTREGA))
      await entregar(
        delas.map(ficha => {
          // The contract that counts is the month's, not today's. The accounts keep the order of
          // `periodos`, so the receiver can match them by position.
          const func = noContratoDoMes(ficha, competencia)
          return [
            func.id,
            periodos.map(periodo => soAConta(compraDaPessoa(func, base, { competencia, beneficio, periodo }))),
          ]
        }),
      )
    return null
  },
)
