import type { Banco } from '@nuvem/servidor/banco'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { lerBatidasPedidas, ressalvasDasBatidasPedidas } from './batidasPedidas'
import { ressalvaDosEspelhosContestados } from './espelhosContestados'
import { ressalvaDosReembolsos } from './reembolsosEmDobro'
import { ressalvasDoSilencioDoRelogio } from './silencioDoRelogio'

/** O que a Prévia não mostra, porque quem fecha a folha não lê as rondas, os relógios, o que se respondeu no portal ou as contas a pagar. */
export async function ressalvasDoServidor(
  banco: Banco,
  ambiente: string,
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): Promise<RessalvaDaFolha[]> {
  const pedidas = await lerBatidasPedidas(banco, ambiente, contexto)
  return [
    ...(await ressalvasDoSilencioDoRelogio(banco, ambiente, contexto, pessoas, pedidas)),
    ...ressalvasDasBatidasPedidas(contexto, pessoas, pedidas),
    ...(await ressalvaDosEspelhosContestados(banco, ambiente, contexto, pessoas)),
    ...(await ressalvaDosReembolsos(banco, ambiente, contexto, pessoas)),
  ]
}
