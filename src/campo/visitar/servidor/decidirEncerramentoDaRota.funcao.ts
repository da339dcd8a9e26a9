/*
 * Settles a pending request to end a visit route. Role and input are checked first; one
 * transaction then reads the execution, checks that it is within the caller's reach, still pending
 * and open to a decision by this person, and writes the outcome with its trail entry. Approval
 * leaves the route as encerrada_justificada, refusal puts it back to em_andamento. The
 * supervisor's e-mail goes out after the transaction resolves, built from the merged state it
 * returned, so a refusal thrown inside sends nothing.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Registro } from '@nuvem/servidor/banco'
import { funcao, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { MAXIMO_DA_RECUSA, validarMotivoDaRecusa } from '@/data/texto/motivoDaRecusa'
import { temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { decideEncerramento } from '../direitos'
import type { ExecucaoVisita } from '../tipos'
import { JA_NAO_CONTINUA, jaNaoContinua } from '../visitaEstado'

/**
 * Accounts are found by funcionarioId, so there may be none or several. Those with no e-mail or
 * with ativo false are dropped, and a missing ativo still counts as active.
 */
async function avisarSupervisor(meios: Meios, ambiente: string, execucao: Registro<ExecucaoVisita>): Promise<void> {
  const { id, supervisorId, rotaNome, data, encerramento } = execucao
  const { enderecoPublico } = meios.ajustes
  const contas = await meios.banco.buscar(`orgs/${ambiente}/usuarios`, {
    filtros: [['funcionarioId', '==', supervisorId]],
  })
  const aprovada = encerramento?.decisao === 'aprovada'
  const rota = `${rotaNome || 'Rota de visitas'} de ${diaBr(data)}`
  await enviarAviso(meios, {
    ambiente,
    aviso: 'operacoes.rota-decidida',
    chave: `rota-decidida:${id}:${encerramento?.decididoEm}`,
    origem: { colecao: 'visitas_execucoes', id },
    para: contas.flatMap(({ email, ativo }) => (email && ativo !== false ? [email] : [])),
    carta: {
      assunto: `${aprovada ? 'Encerramento aprovado' : 'Encerramento recusado'}: ${rota}`,
      texto: [
        `${encerramento?.decididoPorNome} ${aprovada ? 'aprovou' : 'recusou'} o encerramento da sua rota.`,
        ...(aprovada
          ? []
          : [`Motivo: ${encerramento?.motivoRecusa}`, 'A rota está aberta de novo: continue de onde parou.']),
        ...(enderecoPublico ? [`${enderecoPublico}/app/minha-rota`] : []),
      ].join('\n\n'),
    },
  })
}

export default funcao({
  entrada: z.object({
    execId: umId,
    decisao: z.enum(['aprovar', 'recusar']),
    motivo: z.string().trim().max(MAXIMO_DA_RECUSA).nullable(),
  }),
  quem: ator => temPapel(ator, ...CAMPO),
  async executar({ execId, decisao, motivo }, contexto): Promise<{ ok: true }> {
    const { banco, ator } = contexto
    const aprovada = decisao === 'aprovar'
    recusarSe(!aprovada && validarMotivoDaRecusa(motivo ?? ''))
    const caminho = `orgs/${ator.orgId}/visitas_execucoes/${execId}` as const
    const decidida = await banco.transacao(async t => {
      const execucao = await t.ler(caminho)
      if (!execucao || !estaAoAlcance('visitas_execucoes', ator, { id: execId, dados: { ...execucao } }))
        throw recusa('Esta rota não existe mais.')
      const { encerramento } = execucao
      // Checked on what the transaction itself read: once one decision is written, a second call
      // no longer finds a pending request.
      if (execucao.status !== 'aguardando_aprovacao' || encerramento?.decisao !== 'pendente')
        throw recusa('Este pedido já foi decidido.')
      recusarSe(
        !decideEncerramento(ator, execucao) && 'Quem fez a rota não decide o encerramento dela: peça a um colega.',
      )
      // A route that can no longer go on may still be approved; only sending it back to
      // em_andamento is barred.
      recusarSe(!aprovada && jaNaoContinua(encerramento) && JA_NAO_CONTINUA)
      // Refusal clears finalizadaEm because the route runs again, and stores the reason. Approval
      // keeps the end time already there and drops any motivo that came with the call.
      const mudanca = {
        status: aprovada ? 'encerrada_justificada' : 'em_andamento',
        finalizadaEm: aprovada ? execucao.finalizadaEm : null,
        encerramento: {
          ...encerramento,
          decisao: aprovada ? 'aprovada' : 'recusada',
          decididoEm: agoraEmISO(),
          decididoPorUid: ator.uid,
          decididoPorNome: ator.nome,
          motivoRecusa: aprovada ? null : motivo,
        },
      } satisfies Partial<ExecucaoVisita>
      t.atualizar(caminho, mudanca)
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'visitas_execucoes',
        docId: execId,
        antes: { ...execucao },
        depois: mudanca,
      })
      return { ...execucao, ...mudanca }
    })
    await avisarSupervisor(contexto, ator.orgId, decidida)
    return { ok: true }
  },
})
