import { type Dia, diaDaSemana, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { type Descanso, FERIADOS, fimDe, type Saida, type Vida } from '../salarios/mundo'

/*
 * Há quem deixe de vir, e só semanas depois o escritório registre que saiu: até lá, aumentam-lhe o salário como aos outros. E há quem
 * saia com as férias já marcadas.
 */

export interface SaidaRegistada extends Saida {
  registada: Dia
}

function feriasQueNaoTirou({ ferias, feriasDesde }: Vida, registada: Dia): Descanso[] {
  let inicio = somarDias(registada, 5)
  while (diaDaSemana(inicio) !== 1 || [0, 1, 2].some(dias => FERIADOS.includes(somarDias(inicio, dias))))
    inicio = somarDias(inicio, 1)
  const umas = { inicio, dias: 30, vendidos: 0, adianta13: false }
  const temDireito = somarMeses(feriasDesde, 12) <= inicio && fimDe(umas) < somarMeses(feriasDesde, 24)
  return !ferias.length && temDireito ? [umas] : []
}

export function saidaDe(sorte: Sorteio, vida: Vida): Pick<Vida, 'salario' | 'ferias'> & { saida?: SaidaRegistada } {
  const { saida, salario, ferias } = vida
  if (!saida) return { salario, ferias }
  const registada = somarDias(saida.dia, sorte.chance(0.5) ? 2 : sorte.inteiro(12, 40))
  const aumento = somarDias(saida.dia, sorte.inteiro(3, 20))
  const valor = Math.round(salario.at(-1)!.valor * 1.05)
  return {
    saida: { ...saida, registada },
    salario: aumento < registada ? [...salario, { desde: aumento, sabe: aumento, valor }] : salario,
    ferias: [...ferias, ...feriasQueNaoTirou(vida, registada)],
  }
}
