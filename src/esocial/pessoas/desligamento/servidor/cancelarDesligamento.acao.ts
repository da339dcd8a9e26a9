/*
 * Runs the cancellation of a termination: planning reads the person and turns the plan into events
 * to exclude and drafts to discard, and execution requests the exclusions with the given reason.
 * Both steps are handed to corrigirNoGoverno.
 */
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { estaParado } from '../../../admissao/servidor/porContaPropria'
import { corrigirNoGoverno, excluirEmOrdem } from '../../servidor/corrigirNoGoverno'
import { lerPessoa, pedidoComMotivo } from '../../servidor/daPessoa'
import { noCaminhoDe } from '../../vinculo'
import { planoDoCancelamentoDoDesligamento } from '../planoDoCancelamento'

export default acaoDoEsocial({
  entrada: pedidoComMotivo,
  executar: ({ motivo, ...pedido }, contexto) =>
    corrigirNoGoverno(contexto, {
      motivo,
      async planejar(mesa) {
        const pessoa = await lerPessoa(mesa, pedido)
        const { ficha, eventos } = pessoa
        const plano = planoDoCancelamentoDoDesligamento(pessoa)
        // Empty when there is no termination or its exclusion was already requested, so a repeated
        // request does not ask for a second one.
        const alvos = eventos.filter(({ id }) => id === plano.desligamento?.id && !plano.jaPedida)
        // Sem o desligamento não há de que reintegrar.
        const reintegracoes = eventos.filter(um => alvos.length && um.codigo === 'S-2298' && estaParado(um))
        // Besides the parked reinstatements, whatever stands in the way of the targets is
        // discarded with them.
        return { ...plano, ficha, alvos, descartar: [...noCaminhoDe(eventos, alvos), ...reintegracoes] }
      },
      async executar(mesa, { ficha, alvos }) {
        // The log entry is written only when there is something to exclude.
        if (alvos.length) mesa.anotar('cancelarDesligamento', pedido.empresaId, `${ficha.nome}: ${motivo}`)
        return { exclusoes: await excluirEmOrdem(mesa, alvos, motivo) }
      },
    }),
})
