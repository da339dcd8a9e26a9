/*
 * Plans one vacation start date for several people at once, without writing anything. For each
 * person it finds the first accrual period with a balance, builds the request from it and runs
 * conferenciaDasFerias on the result. People with errors stay in the plan, marked by podeLancar,
 * so the screen can say why.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import type { PeriodoNormalizado } from '@/escalas/jornada/escalaZerada'
import type { Ferias } from '../tipos'
import { conferenciaDasFerias, primeiroComSaldo, saldosParaLancar } from './lancamento'

/**
 * People beyond this number are left out of the plan with no entry for them, so a caller with more
 * has to split the list.
 */
export const MAXIMO_DO_LOTE_DE_FERIAS = 30
const DIAS_DE_FERIAS = 30

interface Lote {
  pessoas: readonly {
    ficha: Funcionario
    registros: readonly Ferias[]
    datasDeFalta: readonly Dia[]
    afastada?: readonly PeriodoNormalizado[]
    feriados?: Calendario
  }[]
  inicio: Dia
  hoje: Dia
}

/** Todos saem no mesmo dia, cada um com o saldo que tem, sem abono e sem adiantar o 13º. */
export const planoDeFeriasEmLote = ({ pessoas, inicio, hoje }: Lote) =>
  pessoas.slice(0, MAXIMO_DO_LOTE_DE_FERIAS).map(({ ficha, registros, datasDeFalta, afastada, feriados }) => {
    const aquisitivo = primeiroComSaldo(saldosParaLancar(ficha, registros, hoje, datasDeFalta, inicio))
    // Takes the whole balance up to 30 days: a balance of 24 asks for 24. With no accrual period
    // the request has zero days, and podeLancar is false.
    const pedido = { inicio, dias: Math.min(DIAS_DE_FERIAS, aquisitivo?.saldo ?? 0), abono: 0, adiantar13: false }
    const conferencia = conferenciaDasFerias({
      ficha,
      pedido,
      aquisitivo,
      registrosDaPessoa: registros,
      hoje,
      feriados,
      afastada,
    })
    const podeLancar = !!aquisitivo && !conferencia.erros.length && pedido.dias > 0
    return {
      funcionarioId: ficha.id,
      nome: ficha.nome || 'sem nome',
      ficha,
      pedido,
      aquisitivo,
      conferencia,
      podeLancar,
    }
  })

export type ItemDoLoteDeFerias = ReturnType<typeof planoDeFeriasEmLote>[number]
