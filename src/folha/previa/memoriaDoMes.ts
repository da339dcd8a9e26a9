import { BatidasPorAbrir } from '@/escalas/batidas/batidasReunidas'
import { mesmasEntradas } from '@/escalas/batidas/memoriaPorPessoa'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { MesConferido } from './tipos'

/** Tudo de que sai o mês: os registros lidos, e o que se pediu. O resto do contexto monta-se com isto. */
function entradasDoMes(contexto: ContextoDaFolha): unknown[] {
  const { pedido, registros, ponto, baseLegal } = contexto
  const { efeitosNosVales: _, contagens: __, ...lidos } = registros
  const doPonto = Object.values(ponto).map(lista => [
    ...(lista instanceof BatidasPorAbrir ? lista.fechadas : lista).values(),
  ])
  return [Object.values(pedido), Object.values(lidos), doPonto, baseLegal, contexto.efeitosNosVales, contexto.contagens]
}

/** O último mês que se conferiu: sem nada que tenha mudado, é ele outra vez. */
export function criarMemoriaDoMes() {
  let ultimo: { entradas: unknown[]; mes: MesConferido } | undefined
  return {
    lembrar: (contexto: ContextoDaFolha): MesConferido | undefined =>
      ultimo && mesmasEntradas(ultimo.entradas, entradasDoMes(contexto)) ? ultimo.mes : undefined,
    guardar(mes: MesConferido): void {
      ultimo = { entradas: entradasDoMes(mes.contexto), mes }
    },
  }
}

export type MemoriaDoMes = ReturnType<typeof criarMemoriaDoMes>
