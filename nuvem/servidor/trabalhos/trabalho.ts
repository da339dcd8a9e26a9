import { ErroDaNuvem } from '../../comum/erros'
import { decodificar } from '../../comum/valores'
import { type PorArquivo, porNome } from '../funcoes/registro'

/** O que um trabalho tem à mão enquanto corre. */
export interface Bancada<Parte = never> {
  /** Diz quanto já fez, a quem espera. */
  andar(feito: number): void
  /** Entrega já uma parte do resultado. Espera que a anterior tenha sido tratada: nunca se acumulam do outro lado. */
  entregar(parte: Parte): Promise<void>
}

/** Um arquivo de fora pode pedir memória e tempo sem fim: quem o abre tem um teto, e só responde no fim. */
export interface DeFora<Saida = unknown> {
  prazoMs: number
  /** 1 GB, se não se diz outra coisa. */
  memoriaMb?: number
  /** O que se responde, ou se recusa, quando o teto passa. Sem isto, o trabalho falha. */
  senao?: () => Saida
}

/** O que um `*.trabalho.ts` exporta como padrão: entra e sai só dado (instantes e bytes também), e nunca há banco. */
export interface Trabalho<Entrada = never, Saida = unknown, Parte = never> {
  especie: 'trabalho'
  executar: (entrada: Entrada, bancada: Bancada<Parte>) => Saida | Promise<Saida>
  deFora?: DeFora<Saida>
}

export const trabalho = <Entrada, Saida, Parte = never>(
  executar: Trabalho<Entrada, Saida, Parte>['executar'],
  deFora?: DeFora<Saida>,
): Trabalho<Entrada, Saida, Parte> => ({ especie: 'trabalho', executar, deFora })

export type TrabalhosDasSalas = PorArquivo<Trabalho>

export interface PedidoDeTrabalho {
  nome: string
  entrada: unknown
}

export function executorDe(
  trabalhos: TrabalhosDasSalas,
  fazerAParte?: (pedido: PedidoDeTrabalho, deFora: DeFora) => Promise<unknown>,
) {
  const nomes = porNome(trabalhos)
  return async ({ nome, entrada }: PedidoDeTrabalho, bancada: Bancada<unknown>): Promise<unknown> => {
    const achado = (await nomes.get(nome)?.())?.default
    if (!achado) throw new ErroDaNuvem('not-found', `O trabalho "${nome}" não existe.`)
    if (achado.deFora && fazerAParte) return fazerAParte({ nome, entrada }, achado.deFora)
    // Os instantes atravessam na forma crua.
    return achado.executar(decodificar<never>(entrada), bancada as Bancada)
  }
}
