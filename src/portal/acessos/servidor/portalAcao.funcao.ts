/*
 * Gives a person of the caller's organisation access to the employee portal, or takes it away.
 * Both actions share the permission test, the limit check and the reading of the employee record,
 * then part ways, and each does its writes and its trail entry inside one transaction. Inviting
 * hands back a link token, while revoking answers with an empty object. Eligibility is tested on
 * the inviting path alone, so access can still be taken from someone who no longer qualifies for
 * it.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Funcionario } from '@/cadastro/tipos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { PessoaDoPortal } from '@/sessao/tipos'
import { DIAS_DO_CONVITE } from '../convite'
import { podeTerPortal } from '../podeTerPortal'
import { caminhoDoAcesso, conviteDe, desligarAcesso } from './acessoDaPessoa'
import { recusarSeTrabalhaComOutra } from './fichaDoCpf'

/**
 * Milliseconds in a day, 24 × 60 × 60 × 1000. It turns the invitation's days into an expiry
 * instant: 7 days would add 604 800 000.
 */
const UM_DIA = 86_400_000

/** O RH dá o acesso ao portal, por um link que se manda à pessoa, e o tira. */
export default funcao({
  entrada: z.object({ acao: z.enum(['convidar', 'revogar']), funcionarioId: umId }),
  // Both tests must pass: being able to open the portal screen does not suffice without the right
  // to edit.
  quem: ator =>
    podeAbrir(ator.role, 'portal-colaborador', ator.permissoes, ator.isSuperAdmin) && atorPode(ator, 'editar'),
  async executar({ acao, funcionarioId }, contexto): Promise<{ token?: string }> {
    const { ator, banco, links } = contexto
    const { orgId } = ator
    await conferirLimites(contexto, { pessoa: funcionarioId })
    const ficha = await banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/${funcionarioId}`)
    if (!ficha) throw recusa('Esta ficha não existe mais.')
    // Takes the transaction as an argument so that the trail entry goes with the change it tells
    // of: if the transaction fails, no entry is left for something that did not happen.
    const contar = (t: Transacao, resumo: string) =>
      anotarAcaoNaTrilha(t, ator, { colecao: 'portal_pessoas', docId: funcionarioId, alvo: ficha.nome, resumo })
    // Handled before `podeTerPortal`, or a person whose CPF or contract no longer qualifies could
    // not be switched off.
    if (acao === 'revogar') {
      await banco.transacao(async t => {
        await desligarAcesso(t, contexto, orgId, funcionarioId, ator.uid)
        contar(t, 'Acesso ao Portal do Colaborador desligado.')
      })
      return {}
    }
    if (!podeTerPortal(ficha))
      throw recusa('Esta pessoa não pode ter acesso ao portal: confira o CPF e o vínculo na ficha dela.')
    await recusarSeTrabalhaComOutra(contexto, orgId, ficha)
    return banco.transacao(async t => {
      const caminho = caminhoDoAcesso(orgId, funcionarioId)
      const acesso = await t.ler<PessoaDoPortal>(caminho)
      // The earlier link falls in the same transaction that creates the next, under the same
      // `conviteDe` key. Without this step, a link sent before could still be used beside the new
      // one.
      await links.revogar(conviteDe(orgId, funcionarioId), t)
      const token = await links.criar(conviteDe(orgId, funcionarioId), DIAS_DO_CONVITE, t, 43)
      // Merged rather than replaced, since the password of someone already active has to survive a
      // new invitation. With `ativo` true the spread adds nothing; with no access record, or
      // `ativo` false, the person becomes 'convidado'. The error count goes back to 0 because it
      // belongs to the link just revoked.
      t.mesclar(caminho, {
        funcionarioId,
        errosDoConvite: 0,
        convidadoPor: ator.nome,
        conviteExpiraEmMs: Date.now() + DIAS_DO_CONVITE * UM_DIA,
        // Quem já entra continua entrando com a senha que tem, até criar a nova.
        ...(acesso?.ativo !== true && { situacao: 'convidado', ativo: false }),
      })
      contar(t, 'Link de acesso ao Portal do Colaborador gerado.')
      return { token }
    })
  },
})
