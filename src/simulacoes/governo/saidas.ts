import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import type { Saida, Vida } from '../salarios/mundo'

/* Há quem deixe de vir, e só semanas depois o escritório registe que saiu: até lá, aumentam-lhe o salário como aos outros. */

export interface SaidaRegistada extends Saida {
  registada: Dia
}

export function saidaDe(sorte: Sorteio, { saida, salario }: Vida): Pick<Vida, 'salario'> & { saida?: SaidaRegistada } {
  if (!saida) return { salario }
  const registada = somarDias(saida.dia, sorte.chance(0.5) ? 2 : sorte.inteiro(12, 40))
  const aumento = somarDias(saida.dia, sorte.inteiro(3, 20))
  const valor = Math.round(salario.at(-1)!.valor * 1.05)
  return {
    saida: { ...saida, registada },
    salario: aumento < registada ? [...salario, { desde: aumento, sabe: aumento, valor }] : salario,
  }
}
