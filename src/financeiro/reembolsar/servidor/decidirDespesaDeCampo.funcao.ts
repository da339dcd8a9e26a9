/*
 * Decides a field expense on the server, in one transaction that reads the expense, checks whether
 * this person may decide it, and writes the outcome. Approval also creates the payable account;
 * refusal only records the reason. Both branches return a patch, which is applied to the expense
 * and noted in the audit trail. Any refusal along the way is thrown, so nothing is half written.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { exigirAcao } from '@/faturamento/servidor/faturaNaMesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lerPolitica } from '../../aprovar/servidor/regrasDeHoje'
import { lancaDespesas } from '../../direitos'
import { leitorDaEmpresaDoPosto } from '../../servidor/completarContas'
import { gravarDespesas } from '../../servidor/gravarDespesas'
import {
  aprovarDespesaCampo,
  despesaDaDespesaCampo,
  empresaDeQuemGastou,
  idDoReembolso,
  impedimentoDaDecisao,
  recusarDespesaCampo,
  validarDespesaCampo,
} from '../despesaCampo'
import type { DespesaDeCampo } from '../tipos'

const aprovacao = z.object({
  id: umId,
  decisao: z.literal('aprovar'),
  em: z.string().refine(ehDiaIso),
  categoriaId: umIdOuVazio.optional(),
  centroCustoId: umIdOuVazio.optional(),
  empresaId: umIdOuVazio.optional(),
})

/**
 * Validates the stored expense again before any money is owed, and checks the limits for the
 * company finally chosen, which may be neither the post's nor the person's.
 */
async function aprovar(t: Transacao, contexto: Contexto, gasto: DespesaDeCampo, pedido: z.output<typeof aprovacao>) {
  const { ator } = contexto
  exigirAcao(ator, 'inserir')
  recusarSe(validarDespesaCampo(gasto))
  const { empresaId } = pedido
  await conferirLimites(contexto, { empresa: empresaId })
  const despesaId = idDoReembolso(gasto.id)
  const campos = { ...despesaDaDespesaCampo(gasto, { ...pedido, por: ator.nome }), ...(empresaId && { empresaId }) }
  // Refusals come back as a list instead of being thrown; the next line throws the first one,
  // which stops the expense from being marked approved without an account.
  const { recusas } = await gravarDespesas(t, ator, [{ op: 'criar', id: despesaId, campos, seFechadoNoSeguinte: true }])
  recusarSe(recusas[0]?.erro ?? null)
  return aprovarDespesaCampo({ em: agoraEmISO(), por: ator.nome, despesaId })
}

function recusar(ator: Ator, motivo: string) {
  const resposta = recusarDespesaCampo({ em: agoraEmISO(), por: ator.nome, motivo })
  recusarSe(resposta.recusa)
  return resposta.patch
}

export default funcao({
  entrada: z.discriminatedUnion('decisao', [
    aprovacao,
    z.object({ id: umId, decisao: z.literal('recusar'), motivo: z.string().max(2_000) }),
  ]),
  quem: lancaDespesas,
  // Reading the state inside the transaction is what settles two approvals at once: the later one
  // finds the expense no longer pending and is refused.
  executar: (pedido, contexto): Promise<{ despesaId: string | null }> =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const raiz = `orgs/${ator.orgId}`
      const gasto = await t.ler<DespesaDeCampo>(`${raiz}/despesas_campo/${pedido.id}`)
      if (!gasto) throw recusa('Esta despesa não existe mais.')
      recusarSe(impedimentoDaDecisao(gasto, ator.uid, (await lerPolitica(t, ator.orgId)).quemLancaNaoAprova))
      // Looked up for the day of the spending, not the day of the decision.
      const doPosto = await leitorDaEmpresaDoPosto(t, raiz)(gasto.postoId, gasto.data)
      const daPessoa = empresaDeQuemGastou(gasto)
      await conferirLimites(contexto, { empresa: [doPosto, daPessoa] })
      // The company is the first non-empty one of the request, the post and the person. With ''
      // from the screen on an expense tied to a post, the post's company pays.
      const decidida =
        pedido.decisao === 'aprovar'
          ? await aprovar(t, contexto, gasto, { ...pedido, empresaId: pedido.empresaId || doPosto || daPessoa })
          : recusar(ator, pedido.motivo)
      t.atualizar(`${raiz}/despesas_campo/${gasto.id}`, {
        ...decidida,
        decididaPorUid: ator.uid,
        atualizadoEm: new Date(),
      })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'despesas_campo',
        docId: gasto.id,
        antes: gasto,
        depois: { ...gasto, ...decidida },
      })
      // Null after a refusal, which creates no account.
      return { despesaId: decidida.despesaId ?? null }
    }),
})
