/*
 * Sends a count that awaits approval back to receiving numbers. Only aguardandoAprovacao is
 * cleared: the state stays 'aberta' and the lines keep what was counted.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { avisoDaContagemEmAprovacao, podeDecidirContagem } from '../saldos/contagem'
import { acaoDoAlmoxarifado } from './acao'
import { naContagem, ROTULO_DE_AJUSTAR } from './contagemNaMesa'

export default acaoDoAlmoxarifado({
  entrada: z.object({ contagemId: umId }),
  executar: ({ contagemId }, contexto) =>
    naContagem(contexto, contagemId, async ({ contagem, quem, ajusta, mudar }) => {
      const { numero, aguardandoAprovacao } = contagem
      if (!aguardandoAprovacao) throw recusa(`A contagem ${numero} já está recebendo números.`)
      // This comes after the waiting check, so a count that was never sent gets the other message,
      // whoever asks.
      if (!podeDecidirContagem(contagem, quem, ajusta))
        throw new ErroDaNuvem('permission-denied', avisoDaContagemEmAprovacao(contagem, ROTULO_DE_AJUSTAR))
      mudar({ aguardandoAprovacao: null })
      return { numero }
    }),
})
