import type { DadosDaOperadora } from '../tipos'

export interface EdicaoDosDados {
  /** O cadastro da própria empresa, que é o que se edita. */
  proprios: DadosDaOperadora
  /** Só o que muda; nulo apaga. */
  mudar: (parte: DadosDaOperadora) => void
}
