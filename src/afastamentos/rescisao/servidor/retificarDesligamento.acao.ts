/*
 * Corrects a termination already accepted by eSocial by preparing a replacement S-2299 event.
 * Records and legal base are read before naMesa opens; inside it, the confirmed termination is
 * found, the statement is recalculated, a draft is saved and the corrected origin is noted on the
 * termination. A refusal is thrown, which ends the work at that step.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { mudarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { naMesa } from '@/esocial/eventos/servidor/mesa'
import { conferirQuePodeSeguir, nomeDoEvento } from '@/esocial/eventos/servidor/pedidoSobreEvento'
import { guardarRascunho } from '@/esocial/eventos/servidor/rascunhos'
import { prepararRescisao } from '@/esocial/pessoas/desligamento/servidor/prepararRescisao'
import { fichaPedida, mesaDaSaida } from '@/esocial/pessoas/servidor/daPessoa'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lerAcerto } from './lerAcerto'
import { origemDoDesligamento } from './origemDoDesligamento'
import { refazerAConta } from './refazerAConta'

/** Só o governo recebe o termo corrigido: a ficha e as contas a pagar ficam como foram confirmadas. */
export default acaoDoEsocial({
  entrada: z.object({ funcionarioId: umId, origem: origemDoDesligamento, pagamentoEm: z.string().nullish() }),
  async executar(pedido, contexto) {
    const { banco, ator } = contexto
    const leitura = await lerAcerto(
      banco,
      `orgs/${ator.orgId}`,
      pedido.funcionarioId,
      pedido.origem.calculo.desligamento,
    )
    const baseLegal = await baseDoAmbiente(banco, ator.orgId)
    return naMesa(contexto, async mesa => {
      const { desligamento } = pedido.origem.calculo
      // The termination id and the company below come from this result, not from the raw employee
      // record, whose present contract may be a later one.
      const ficha = noContratoDaSaida(await fichaPedida(mesa, pedido.funcionarioId), desligamento)
      const rescisao = ficha.rescisaoId ? await mesa.ler<Rescisao>(COLECAO_RESCISOES, ficha.rescisaoId) : null
      if (!rescisao || !ficha.empresaId) throw new RecusaDoEsocial('Não há desligamento confirmado para esta pessoa.')
      // O contrato que acabou pode ser de outra empresa que não a de agora.
      await conferirLimites(contexto, { empresa: ficha.empresaId })
      // Called without naoVeTudo, so a difference from the server's figures is always refused here
      // and accepting a net amount is no way round it.
      const { origem } = refazerAConta(pedido, leitura, baseLegal)
      // With a confirmed last day of 2026-10-20, a statement for 2026-10-21 stops here, before a
      // draft is prepared.
      if (origem.dataDesligamento !== rescisao.dtDeslig)
        throw new RecusaDoEsocial(
          'A retificação não muda o último dia. Para isso, cancele o desligamento na Central do eSocial → Pessoas e confirme-o de novo.',
        )
      const rascunho = await prepararRescisao(mesa, ficha, await mesa.empresa(ficha.empresaId), origem)
      // Saving comes before the two checks because its outcome feeds them: whether something
      // changed, whether another event is on its way, and whether this one replaces an earlier
      // event. An event without `substitui` would not be a rectification.
      const { desfecho, evento } = await guardarRascunho(mesa, 'S-2299', ficha.empresaId, rascunho)
      if (desfecho === 'nada_mudou') throw new RecusaDoEsocial('Nada mudou desde o desligamento aceito pelo eSocial.')
      if (desfecho === 'a_caminho' || !evento.substitui)
        throw new RecusaDoEsocial('Só se retifica o desligamento já aceito, e sem outra retificação a caminho.')
      await conferirQuePodeSeguir(mesa, evento)
      // Passes only origemRetificada as the change, beside the origin first confirmed.
      mudarComData(mesaDaSaida(mesa, ficha.id), COLECAO_RESCISOES, { id: rescisao.id }, { origemRetificada: origem })
      mesa.anotar('retificar', ficha.empresaId, nomeDoEvento(evento))
      return { eventoId: evento.id }
    })
  },
})
