import type { DadosCrus } from '@nuvem/comum/valores'
import { comoMapa } from '@nuvem/comum/valores'

/** Desde quando o alarme que se repete é o mesmo: cada repetição traz outra hora. */
export const desdeQuando = ({ criadoEm, repeticao }: DadosCrus): string => {
  const { criadoEm: daRepeticao, desde } = comoMapa(repeticao)
  return String((daRepeticao === criadoEm && desde) || criadoEm || '')
}

/**
 * A pessoa leu o aviso que tinha à frente. O que a central mandou enquanto isso, ou enquanto o telefone não tinha sinal, ainda
 * ninguém o viu: fica por ler, e continua a chamar.
 */
export function juntaLeituraDoAviso(guardado: DadosCrus | null, { leuODe, ...pedidos }: DadosCrus): DadosCrus {
  const { lidoEm: _, ...semALeitura } = pedidos
  return guardado && typeof leuODe === 'string' && leuODe < desdeQuando(guardado) ? semALeitura : pedidos
}
