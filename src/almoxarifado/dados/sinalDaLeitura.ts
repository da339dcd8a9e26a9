import { apitar, vibrar } from '@nuvem/cliente/aparelho'

/** Quem lê um código atrás do outro não olha a tela: sente, ou ouve, se aquele foi achado. */
export function sinalizarLeitura(achou: boolean): void {
  vibrar(achou ? 60 : [120, 80, 120])
  if (!achou) apitar()
}
