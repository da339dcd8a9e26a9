import { setTimeout as descansar } from 'node:timers/promises'
import type { OpcoesDaGravacao } from './porta'

const DIA = 86_400_000
const LEMBRAR_GRAVACOES_MS = 60 * DIA
const DESCANSO_MS = 100

export const INTERVALO_DA_PODA = DIA

/**
 * Até quando se esquece cada coisa. As gravações são lembradas por mais tempo do que uma página guarda as suas na
 * fila; os apagados, pelo tempo em que ainda vale a pena mandar a quem volta só o que mudou.
 */
export const prazosDaPoda = (agora = Date.now()) => ({
  gravacoes: agora - LEMBRAR_GRAVACOES_MS,
  apagados: agora - 45 * DIA,
  /** Só serve a um processo que esteve por instantes sem o banco. */
  diario: agora - 2 * DIA,
})

/** O armazém repete a gravação cuja resposta se perdeu, e tem de a reconhecer: lembra-se dela um dia, como de uma já antiga. */
export const lembradaDesde = (agora: number, { semReenvio }: Pick<OpcoesDaGravacao, 'semReenvio'>): number =>
  semReenvio ? agora - LEMBRAR_GRAVACOES_MS + DIA : agora

/** De uma vez, o que mil empresas deixam num dia pararia tudo por minutos. */
export const PODAR_POR_VEZ = 200

/** `podar` tira uma parte de cada vez, e diz quantas linhas tirou; entre duas partes trabalham os outros. */
export async function podarAosPoucos(podar: () => Promise<number>): Promise<void> {
  while (await podar()) await descansar(DESCANSO_MS, undefined, { ref: false })
}

/** O que ficou por podar sai da próxima vez; não é motivo para o servidor cair. */
export const avisarDaPoda = (erro: unknown): void => console.error('[armazém] a poda falhou', erro)
