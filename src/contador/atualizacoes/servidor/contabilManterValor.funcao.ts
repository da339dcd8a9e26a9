/*
 * Closes a waiting update by marking it "mantida", with the reason, the author and the time. The
 * update is read, checked and written in one transaction, and the trail entry goes through it too.
 * The accountant's value itself isn't touched here.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { ehContadorResponsavel } from '../../direitos'
import { MAXIMO_DO_TEXTO } from '../../pedidos/pedidoDeAjuste'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { MINIMO_DO_MOTIVO } from '../../valores/lote'
import { ATUALIZACOES, type AtualizacaoDaLei } from '../atualizacao'

/** O contador viu o que a lei mudou e fica com o valor que publicou. */
export default funcaoDaCentral({
  entrada: z.object({
    atualizacaoId: umId,
    justificativa: z.string().trim().max(MAXIMO_DO_TEXTO),
  }),
  quem: ehContadorResponsavel,
  executar: ({ atualizacaoId, justificativa }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const caminho = `orgs/${ator.orgId}/${ATUALIZACOES}/${atualizacaoId}` as const
      const atualizacao = await t.ler<AtualizacaoDaLei>(caminho)
      if (!atualizacao) throw recusa('Esta atualização não existe mais.')
      const { empresaId, situacao, rotulo: alvo } = atualizacao
      // The company comes from the stored update, not from the request, so a caller can't name a
      // different one. Checking it first also keeps the later refusals from telling the update's
      // status to someone without that company.
      await conferirEmpresa(contexto, empresaId)
      // An update already kept or withdrawn stops here, so a second call can't replace the first
      // reason and author.
      if (situacao !== 'esperando') throw recusa('Esta atualização já não espera decisão.')
      // The schema has already trimmed the text, so a reason made of spaces has length zero.
      if (justificativa.length < MINIMO_DO_MOTIVO) throw recusa(`Pelo menos ${MINIMO_DO_MOTIVO} letras.`)
      t.atualizar(caminho, {
        situacao: 'mantida',
        justificativa,
        decididaPorUid: ator.uid,
        decididaEm: agoraEmISO(),
      })
      anotarNaCentral(t, ator, { acao: 'manter-valor', empresaId, alvo, porque: justificativa })
    }),
})
