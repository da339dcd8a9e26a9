import type { Mes } from '@/data/calendario/dias'
import { naData, type Vida } from '../salarios/mundo'
import type { Combinado } from './mundo'

/* O que cada pessoa ganhou de vales: contam-se os dias em que veio. */

/** A folga trabalhada sem outra no lugar dá condução, e não refeição. */
export const ganhoAte = ({ passagem, refeicao, pessoas }: Combinado, { id, turnos }: Vida, mes: Mes) => {
  const { viagens, querVale, dobras } = pessoas.get(id)!
  const soma = { VT: 0, VR: 0 }
  for (const { dia } of turnos) {
    if (dia.slice(0, 7) > mes) continue
    if (naData(querVale, dia)) soma.VT += naData(passagem, dia) * naData(viagens, dia)
    if (!dobras.has(dia)) soma.VR += naData(refeicao, dia)
  }
  return soma
}
