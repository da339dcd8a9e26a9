/*
 * Records the baixa that the company itself gives to a mission. The mission is read, checked and
 * updated in one transaction, so two requests at once cannot both pass the check. The name and the
 * time come from the server's side, not from the request.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { abrirEscolta, caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'
import type { BaixaDaEscolta } from '../../escolta/tipos'
import { recusaDaBaixa } from '../baixa'

/** A baixa da própria empresa, quando não é o cliente que a dá. */
export default acaoDaEscolta({
  entrada: z.object({
    escoltaId: umId,
    observacao: z.string().trim().max(1000).default(''),
    /** O relatório da missão já foi mandado ao cliente. */
    relatorioEnviado: z.boolean().default(false),
  }),
  async executar({ escoltaId, observacao, relatorioEnviado }, { banco, ator }) {
    await banco.transacao(async t => {
      // A mission whose baixa belongs to the customer is refused here, as is one not yet delivered
      // or already signed off.
      recusarSe(recusaDaBaixa(await abrirEscolta(t, ator, escoltaId, 'central'), 'empresa'))
      const baixa: BaixaDaEscolta = {
        por: 'empresa',
        nome: ator.nome,
        documento: '',
        assinaturaPng: '',
        em: agoraEmISO(),
        observacao,
        relatorioEnviado,
      }
      // Just the `baixa` field is written; the status of the mission stays as it was.
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), { baixa })
    })
    return {}
  },
})
