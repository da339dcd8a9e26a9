/*
 * Defines what may go out with an invoice and settles which choice applies. The client's own valid
 * choice wins, then the environment's default, then the built-in `so_fatura`.
 */
import type { ClienteDeEvento, EnvioDaFatura } from '@/cadastro/clienteDeEvento'
import type { EventosConfig } from '../tipos'

export const OPCOES_DE_ENVIO_DA_FATURA: readonly { valor: EnvioDaFatura; rotulo: string; explica: string }[] = [
  { valor: 'so_fatura', rotulo: 'Só a fatura', explica: 'O e-mail leva a fatura em PDF e o Pix.' },
  {
    valor: 'fatura_e_termo',
    rotulo: 'A fatura e o termo com a equipe e os horários',
    explica:
      'Junto da fatura vai o termo de cada noite: quem trabalhou, em que função, a hora de entrada e de saída e as assinaturas.',
  },
]

const ENVIO_DA_FATURA_PADRAO: EnvioDaFatura = 'so_fatura'

/**
 * Stored values are not taken on faith: anything outside the options becomes null, so the callers'
 * `??` moves on to the next level.
 */
const envioDaFaturaValido = (valor: unknown): EnvioDaFatura | null =>
  OPCOES_DE_ENVIO_DA_FATURA.find(o => o.valor === valor)?.valor ?? null

type Config = Pick<EventosConfig, 'envioDaFaturaPadrao'> | null | undefined

export const envioPadraoDoAmbiente = (config: Config): EnvioDaFatura =>
  envioDaFaturaValido(config?.envioDaFaturaPadrao) ?? ENVIO_DA_FATURA_PADRAO

export const rotuloDoEnvio = (valor: unknown): string =>
  OPCOES_DE_ENVIO_DA_FATURA.find(o => o.valor === valor)?.rotulo ?? 'Só a fatura'

export interface EnvioDoContratante {
  envio: EnvioDaFatura
  levaTermo: boolean
  /**
   * Tells which level decided, not just what was decided.
   */
  origem: 'contratante' | 'padrao-do-ambiente' | 'fabrica'
}

/** O que a fatura deste contratante leva: o que ele escolheu, senão o que o ambiente escolheu. */
export function envioDaFaturaDoContratante(
  contratante: Pick<ClienteDeEvento, 'envioDaFatura'> | null | undefined,
  config: Config,
): EnvioDoContratante {
  const dele = envioDaFaturaValido(contratante?.envioDaFatura)
  const doAmbiente = envioDaFaturaValido(config?.envioDaFaturaPadrao)
  // With no choice from the client and `fatura_e_termo` in the settings, the result is
  // `fatura_e_termo`, `levaTermo` true and origin `padrao-do-ambiente`.
  const envio = dele ?? doAmbiente ?? ENVIO_DA_FATURA_PADRAO
  const origem = dele ? 'contratante' : doAmbiente ? 'padrao-do-ambiente' : 'fabrica'
  return { envio, levaTermo: envio === 'fatura_e_termo', origem }
}
