/*
 * Cancels an open requisition and gives back the stock it had reserved. Everything happens on one
 * desk inside one transaction, so the state and the balances change together or not at all.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { requisicaoAberta, reservarOQueFalta } from '../saldos/requisicao'
import { acaoDoAlmoxarifado, exigirAlmoxarifado, exigirPermissao } from './acao'
import { MesaDoEstoque } from './mesaDoEstoque'
import { lerRequisicao, mudarRequisicao } from './requisicaoNaMesa'

export default acaoDoAlmoxarifado({
  entrada: z.object({ requisicaoId: umId, motivo: z.string().trim().max(500) }),
  async executar({ requisicaoId, motivo }, contexto) {
    const { ator, banco } = contexto
    exigirAlmoxarifado(ator)
    return banco.transacao(async t => {
      const mesa = new MesaDoEstoque(t, contexto)
      const requisicao = await lerRequisicao(mesa, requisicaoId)
      // Requesters may cancel their own requisition; anyone else needs the right to deliver.
      if (requisicao.solicitante?.uid !== ator.uid) exigirPermissao(ator, 'almoxEntregar')
      if (!requisicaoAberta(requisicao)) throw recusa(`A requisição ${requisicao.numero} já está encerrada.`)
      if (!motivo) throw recusa('Diga por que a requisição é cancelada.')
      // A requisition still 'aguardando' has nothing reserved to undo. For the others, -1 takes
      // the outstanding reservation off the desk's balances, which guardarSaldos must then write.
      if (requisicao.estado !== 'aguardando') reservarOQueFalta(mesa.saldos, requisicao, requisicao.linhas, -1)
      const { uid, nome } = ator
      mudarRequisicao(mesa, requisicao, {
        estado: 'cancelada',
        cancelada: { uid, nome, em: mesa.quando, motivo },
      })
      mesa.guardarSaldos()
      return { estado: 'cancelada' }
    })
  },
})
