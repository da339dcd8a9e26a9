import { type Posicao, pontoArredondado } from '@/data/mapa/posicao'
import type { CercaDoPosto } from '../tipos'

const RAIO_PADRAO_M = 100

/** A cerca levada para o ponto, com o raio e o bloqueio que já tinha. */
export const cercaNoPonto = (atual: CercaDoPosto | null | undefined, ponto: Posicao): CercaDoPosto => ({
  ...pontoArredondado(ponto),
  raioM: atual?.raioM || RAIO_PADRAO_M,
  bloquearFora: atual?.bloquearFora ?? false,
})
