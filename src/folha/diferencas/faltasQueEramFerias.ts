import type { Dia } from '@/data/calendario/dias'
import { SEGUEM_OS_DIAS } from '../calculo/ganhosDaConta'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { emAvos } from '../salario/avosDoMes'

interface MesComFaltas {
  r: ResultadoDaFolha
  faltas: number
  diasDeFalta?: readonly Dia[]
}

const ARREDONDAMENTO = 3

/** O mês como se nesses dias não houvesse nem salário nem falta: a pessoa recebe o mesmo. */
function semEles<M extends MesComFaltas>(mes: M, dias: number, outro: ResultadoDaFolha): M {
  if (!dias) return mes
  const { r, faltas } = mes
  const avosPagos = r.avosPagos - dias
  const proporcionais = SEGUEM_OS_DIAS.map(campo => {
    const valor = Math.round((r[campo] * avosPagos) / r.avosPagos)
    return [campo, Math.abs(valor - outro[campo]) <= ARREDONDAMENTO ? outro[campo] : valor]
  })
  const descontoFaltas = Math.max(0, r.descontoFaltas - emAvos(r.remuneracaoMensal, dias))
  return { ...mes, faltas: faltas - dias, r: { ...r, avosPagos, ...Object.fromEntries(proporcionais), descontoFaltas } }
}

/** As faltas de um lado que no outro são dias de férias, se este tem mais férias. */
function quantasEram({ diasDeFalta = [], r }: MesComFaltas, comFerias: ResultadoDaFolha): number {
  const recibos = comFerias.ferias?.recibos ?? []
  const eram = diasDeFalta.filter(dia => recibos.some(({ inicio, fim }) => inicio <= dia && dia <= fim))
  return Math.max(0, Math.min(eram.length, comFerias.avosFerias - r.avosFerias))
}

/**
 * O dia que se descontou como falta, e depois se soube que era de férias, já o paga o recibo delas: devolvê-lo seria pagá-lo duas
 * vezes. O das férias que se cancelaram, e em que a pessoa faltou, nunca se lhe pagou: não há o que descontar.
 */
export function semAsFaltasQueEramFerias<Pago extends MesComFaltas, Agora extends MesComFaltas>(
  pago: Pago,
  agora: Agora,
): { linha: Pago; agora: Agora } {
  return {
    linha: semEles(pago, quantasEram(pago, agora.r), agora.r),
    agora: semEles(agora, quantasEram(agora, pago.r), pago.r),
  }
}
