import type { Banco } from '@nuvem/servidor/banco'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { lerBatidasPedidas, ressalvaDasBatidasPedidas } from './batidasPedidas'
import { ressalvaDosReembolsos } from './reembolsosEmDobro'
import { ressalvasDoSilencioDoRelogio } from './silencioDoRelogio'

/** O que a Prévia não mostra, porque quem fecha a folha não lê as rondas, os relógios, os pedidos do portal ou as contas a pagar. */
export async function ressalvasDoServidor(
  banco: Banco,
  ambiente: string,
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): Promise<RessalvaDaFolha[]> {
  const pedidas = await lerBatidasPedidas(banco, ambiente)
  return [
    ...(await ressalvasDoSilencioDoRelogio(banco, ambiente, contexto, pessoas, pedidas)),
    ...ressalvaDasBatidasPedidas(contexto, pessoas, pedidas),
    ...(await ressalvaDosReembolsos(banco, ambiente, contexto, pessoas)),
  ]
}
