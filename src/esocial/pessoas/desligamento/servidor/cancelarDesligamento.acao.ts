import { acaoDoEsocial } from '../../../servidor/acao'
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
        const { ficha, ...pessoa } = await lerPessoa(mesa, pedido)
        const plano = planoDoCancelamentoDoDesligamento(pessoa)
        const alvos = pessoa.eventos.filter(({ id }) => id === plano.desligamento?.id && !plano.jaPedida)
        return { ...plano, ficha, alvos, descartar: noCaminhoDe(pessoa.eventos, alvos) }
      },
      async executar(mesa, { ficha, alvos }) {
        if (alvos.length) mesa.anotar('cancelarDesligamento', pedido.empresaId, `${ficha.nome}: ${motivo}`)
        return { exclusoes: await excluirEmOrdem(mesa, alvos, motivo) }
      },
    }),
})
