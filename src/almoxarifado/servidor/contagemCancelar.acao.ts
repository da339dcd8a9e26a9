/*
 * Cancels an open count inside the transaction of naContagem. The reason against cancelling is
 * checked before mudar, which closes the count and clears a pending approval in the same patch.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { motivoParaNaoCancelarContagem } from '../saldos/contagem'
import { acaoDoAlmoxarifado } from './acao'
import { naContagem, ROTULO_DE_AJUSTAR } from './contagemNaMesa'

export default acaoDoAlmoxarifado({
  entrada: z.object({ contagemId: umId }),
  executar: ({ contagemId }, contexto) =>
    naContagem(contexto, contagemId, async ({ contagem, quem, ajusta, mudar }) => {
      recusarSe(motivoParaNaoCancelarContagem(contagem, quem, ajusta, ROTULO_DE_AJUSTAR))
      mudar({ estado: 'cancelada', aguardandoAprovacao: null })
      return { numero: contagem.numero }
    }),
})
