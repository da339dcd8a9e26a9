import { type Dia, type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { naData, type Vida } from '../salarios/mundo'
import type { Combinado } from './mundo'

/* O que cada pessoa ganhou de vales até ao fim de um mês: contam-se os dias em que veio, com o que já se sabia num dia. */

export function ganhoAte({ passagem, refeicao, pessoas }: Combinado, { id, turnos }: Vida, mes: Mes, sabidoAte: Dia) {
  const { viagens, querVale, trocas, dobras } = pessoas.get(id)!
  const soma = { VT: 0, VR: 0 }
  for (const { dia } of turnos) {
    if (dia.slice(0, 7) > mes) continue
    const trocado = trocas.find(({ trabalha }) => trabalha === dia)
    // A folga trabalhada sem outra no lugar dá condução, e não refeição.
    const folga = dobras.has(dia) || (trocado && trocado.sabe > sabidoAte)
    if (naData(querVale, dia, sabidoAte)) soma.VT += naData(passagem, dia, sabidoAte) * naData(viagens, dia, sabidoAte)
    if (!folga) soma.VR += naData(refeicao, dia, sabidoAte)
  }
  return soma
}

const TETO_DO_TRANSPORTE = 0.06

/** Da refeição, a parte que o perfil diz, em percentagem. */
export const PARTE_DA_REFEICAO = 10

/**
 * O que a folha de um mês desconta, com o que se sabia ao fechá-la: o que se souber depois é a empresa que o paga por inteiro. Do
 * transporte, só o que a pessoa gastou em dias de escala, sem passar da parte do salário que a lei deixa.
 */
export function descontosDoMes(combinado: Combinado, vida: Vida, mes: Mes, sabidoAte: Dia) {
  const { dobras } = combinado.pessoas.get(vida.id)!
  const turnos = vida.turnos.filter(({ dia }) => dia.startsWith(mes) && !dobras.has(dia))
  const gasto = ganhoAte(combinado, { ...vida, turnos }, mes, sabidoAte)
  // Do mês em que o salário mudou, cada parte conta pelos seus dias; o dia 31 não é mais um.
  const dias = Array.from({ length: 30 }, (_, i) => somarDias(`${mes}-01`, i)).map(dia =>
    dia.startsWith(mes) ? dia : ultimoDiaDoMes(mes),
  )
  const salario = dias.reduce((soma, dia) => soma + naData(vida.salario, dia, sabidoAte), 0) / dias.length
  return {
    VT: Math.min(gasto.VT, Math.round(salario * TETO_DO_TRANSPORTE)),
    VR: (gasto.VR * PARTE_DA_REFEICAO) / 100,
  }
}
