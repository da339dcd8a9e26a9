/*
 * Reopens a period: abrirPeriodo must finish first, because the Periodo it returns is what
 * mandarAoGoverno records under S-1298.
 */
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { abrirPeriodo, mandarAoGoverno, pedidoDoPeriodo } from './pedidoDoPeriodo'

export default acaoDoEsocial({
  entrada: pedidoDoPeriodo,
  executar: async (pedido, contexto) =>
    mandarAoGoverno(contexto, await abrirPeriodo(contexto, pedido, 'S-1298', ['fechada']), 'S-1298', {
      perApur: pedido.competencia,
    }),
})
