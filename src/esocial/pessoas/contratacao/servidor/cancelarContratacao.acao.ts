/*
 * Cancels a hiring by asking for the exclusion of the events the plan lists, and cancels the ficha
 * at once only when the plan allows it. The plan and the ficha it was made from reach the
 * executing step together.
 */
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { corrigirNoGoverno, excluirEmOrdem } from '../../servidor/corrigirNoGoverno'
import { lerFechamentos, lerPessoa, pedidoComMotivo } from '../../servidor/daPessoa'
import { planoDoCancelamentoDaContratacao } from '../planos'
import { cancelarNaFicha } from './contratacaoCancelada'

export default acaoDoEsocial({
  entrada: pedidoComMotivo,
  executar: ({ motivo, ...pedido }, contexto) =>
    corrigirNoGoverno(contexto, {
      motivo,
      async planejar(mesa) {
        const pessoa = { ...(await lerPessoa(mesa, pedido)), fechamentos: await lerFechamentos(mesa, pedido.empresaId) }
        return { ...planoDoCancelamentoDaContratacao(pessoa), ficha: pessoa.ficha }
      },
      async executar(mesa, { ficha, excluir, fichaCancelaJa }, descartados) {
        const exclusoes = await excluirEmOrdem(mesa, excluir, motivo)
        // With fichaCancelaJa false the ficha is left alone here, and the answer says so in
        // fichaCancelada.
        if (fichaCancelaJa) await cancelarNaFicha(mesa, ficha)
        mesa.anotar('cancelarContratacao', pedido.empresaId, `${ficha.nome}: ${motivo}`)
        return { descartados, exclusoes, fichaCancelada: fichaCancelaJa }
      },
    }),
})
