/*
 * Undoes a cancelled hiring on the ficha alone: it clears the mark, gives back what the
 * cancellation had switched off and returns the resulting avisos. No event is built or queued
 * here, so it runs straight on the mesa, without a plan.
 */
import { devolverAEscalaEAoRelogio, NADA_DESLIGADO } from '@/afastamentos/rescisao/servidor/escalaERelogio'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { mudarComData } from '@/data/servidor/mesa'
import { temPapel } from '@/sessao/permissoes/ator'
import { naMesa } from '../../../eventos/servidor/mesa'
import { lerPessoa, mesaDaSaida, pedidoComMotivo } from '../../servidor/daPessoa'

export default acaoDoEsocial({
  entrada: pedidoComMotivo,
  quem: ator => cuidaDoEsocial(ator) && temPapel(ator, 'Admin'),
  executar: ({ motivo, ...pedido }, contexto) =>
    naMesa(contexto, async mesa => {
      const { ficha } = await lerPessoa(mesa, pedido)
      if (!ficha.contratacaoCancelada) throw new RecusaDoEsocial('Esta contratação não está cancelada.')
      const saida = mesaDaSaida(mesa, ficha.id)
      // The list is cleared along with the mark, since a later cancellation writes its own.
      mudarComData(saida, 'funcionarios', ficha, { contratacaoCancelada: false, desligadosNoCancelamento: null })
      mesa.anotar('desfazerCancelamentoDaContratacao', pedido.empresaId, `${ficha.nome}: ${motivo}`)
      // A ficha that kept no list gives back NADA_DESLIGADO.
      return { avisos: await devolverAEscalaEAoRelogio(saida, ficha.desligadosNoCancelamento ?? NADA_DESLIGADO) }
    }),
})
