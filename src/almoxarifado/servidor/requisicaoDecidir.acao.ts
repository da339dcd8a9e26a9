/*
 * Approves or refuses a request in one transaction. Both paths read it, check that this user may
 * decide it and record who decided and when. Approval goes on to reserve stock and save the
 * balances, while refusal returns before touching them.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { temPapel } from '@/sessao/permissoes/ator'
import {
  comAsAprovadas,
  motivoParaNaoDecidir,
  problemaDaAprovacao,
  problemaDaRecusa,
} from '../saldos/decidirRequisicao'
import { reservarOQueFalta } from '../saldos/requisicao'
import { acaoDoAlmoxarifado, exigirPermissao } from './acao'
import { linhaPedida, textoOuNulo } from './entradas'
import { MesaDoEstoque } from './mesaDoEstoque'
import { fraseDeQuemSaiu, lerRequisicao, mudarRequisicao } from './requisicaoNaMesa'

export default acaoDoAlmoxarifado({
  entrada: z.object({
    requisicaoId: umId,
    decisao: z.enum(['aprovar', 'recusar']),
    observacao: textoOuNulo(500),
    aprovadas: z.array(linhaPedida).max(200).optional(),
  }),
  async executar({ requisicaoId, decisao, observacao, aprovadas }, contexto) {
    const { ator, banco } = contexto
    exigirPermissao(ator, 'almoxEntregar')
    return banco.transacao(async t => {
      const mesa = new MesaDoEstoque(t, contexto)
      // Also brings the request's items to the mesa, and gives a request out of the user's reach
      // the same not-found error as a missing one.
      const requisicao = await lerRequisicao(mesa, requisicaoId)
      recusarSe(motivoParaNaoDecidir(requisicao, { uid: ator.uid, admin: temPapel(ator, 'Admin') }))
      const decidida = {
        decisao: { uid: ator.uid, nome: ator.nome, em: mesa.quando, observacao },
      }
      if (decisao === 'recusar') {
        recusarSe(problemaDaRecusa(observacao))
        mudarRequisicao(mesa, requisicao, { ...decidida, estado: 'recusada' })
        return { estado: 'recusada' }
      }
      // Comes after the refusal branch, so a request for someone who has left can still be
      // refused, just not approved.
      recusarSe(await fraseDeQuemSaiu(mesa, requisicao))
      const linhas = comAsAprovadas(requisicao.linhas, aprovadas)
      recusarSe(problemaDaAprovacao(linhas))
      reservarOQueFalta(mesa.saldos, requisicao, linhas, 1)
      mudarRequisicao(mesa, requisicao, { ...decidida, linhas, estado: 'aprovada' })
      // Runs after `reservarOQueFalta`, which works on `mesa.saldos`; saving earlier would miss
      // the new reservation.
      mesa.guardarSaldos()
      return { estado: 'aprovada' }
    })
  },
})
