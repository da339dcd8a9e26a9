/*
 * Emails a client the link to a checklist report and records who received it.
 * mandarRelatorioAoCliente finds the recipients from the execution's clienteId, reads the
 * execution together with its signature, creates a link token, sends the message and, only if that
 * worked, stores the addresses and marks the execution. Refusals come back as a desfecho with a
 * motivo instead of being thrown, so the caller decides what to do with them. The purpose constant
 * and the address record are shared with the public function that opens the link.
 */
import type { Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { mascarar } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { enviarAviso, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comPadroes } from '@/shell/identidade/identidade'
import { comAssinatura, type ExecucaoChecklist, faixaDaNota, lerExecucao, notaDaExecucao } from '../checklistMotor'
import { resumoDaExecucao } from '../resumos'

export const FINALIDADE_DO_CHECKLIST = 'relatorio-do-checklist'
/**
 * Names this kind of message both when recipients are chosen and when the link is opened, so the
 * two must keep the same value.
 */
export const ENVIO_DO_CHECKLIST = 'operacoes.relatorio-checklist'
const DIAS_DO_LINK = 90

/** Quem já recebeu o relatório. Nenhuma regra de acesso a abre: os endereços são do cliente. */
export const caminhoDosEnvios = (raiz: string, execId: string) => `${raiz}/checklists_envios/${execId}` as const

/**
 * The addresses pile up over successive sends; the public report function takes its list of
 * recipients from here.
 */
export interface EnviosDoChecklist {
  emails?: string[]
}

/** O que se guardou, com a assinatura, que mora noutro registro. */
export const lerAssinado = async ({ banco }: Meios, raiz: string, guardada: Registro<ExecucaoChecklist>) =>
  lerExecucao(comAssinatura(guardada, await banco.ler(`${raiz}/checklists_assinaturas/${guardada.id}`)), guardada.id)

/** Manda o link do relatório a quem o cliente marcou para o receber: o do dia em que se fez, mesmo que o posto já seja de outro. */
export async function mandarRelatorioAoCliente(
  meios: Meios,
  ambiente: string,
  guardada: Registro<ExecucaoChecklist>,
  porSi: Pick<PedidoDeAviso, 'chave' | 'causadaPor'> = {},
): Promise<{ desfecho: DesfechoDoEnvio; paraMascarado: string }> {
  const { banco, links, ajustes } = meios
  const raiz = `orgs/${ambiente}`
  // Gives each early exit the same shape as a failed send, with no masked recipients.
  const recusar = (motivo: string) => ({ desfecho: { ok: false as const, motivo }, paraMascarado: '' })
  const cliente = await lerClienteComContatos(banco, raiz, guardada.clienteId ?? undefined)
  const destino = destinoDoEnvio(cliente, ENVIO_DO_CHECKLIST)
  // Both refusals come before the link is created and the message sent, so a client with no
  // recipients leaves no token behind.
  if (!destino.emails.length) return recusar(destino.motivo)
  if (!ajustes.enderecoPublico) return recusar('O endereço público do sistema não está configurado.')

  // O nome que veio do telefone pode ser o de outro cliente.
  const execucao = { ...(await lerAssinado(meios, raiz, guardada)), clienteNome: cliente?.nome ?? '' }
  // Computed once and used for both the band in the subject and the summary in the body, so the
  // two agree.
  const nota = notaDaExecucao(execucao)
  const identidade = comPadroes(await banco.ler(`${raiz}/config/layout`))
  // An execution without a post is named by its client; if that is empty too, the filter drops the
  // part and no stray dash is left in the subject.
  const onde = execucao.postoNome || execucao.clienteNome
  // The token points at the execution's id, not at a copy of the report, so the page is built from
  // what is stored when it is opened.
  const token = await links.criar({ ambiente, finalidade: FINALIDADE_DO_CHECKLIST, alvo: guardada.id }, DIAS_DO_LINK)
  const desfecho = await enviarAviso(meios, {
    ambiente,
    aviso: ENVIO_DO_CHECKLIST,
    ...porSi,
    motivo: `checklist:${guardada.id}`,
    origem: { colecao: 'checklists_execucoes', id: guardada.id },
    para: destino.emails,
    paraPorSetor: destino.porSetor,
    carta: {
      assunto: [`${execucao.checklistNome}: ${faixaDaNota(nota, execucao.meta).nome}`, onde, diaBr(execucao.em)]
        .filter(Boolean)
        .join(' — '),
      texto: [
        'Olá,',
        ...resumoDaExecucao(execucao, nota),
        `O relatório completo, com as fotos, está aqui:\n${ajustes.enderecoPublico}/relatorio-do-checklist/${token}`,
        `Ele se abre com um código mandado ao seu e-mail, e o link vale por ${DIAS_DO_LINK} dias.`,
        identidade.nomeExibicao,
      ].join('\n\n'),
    },
  })
  // Nothing is recorded for a failed send: the address list and the execution's relatorio stay as
  // they were.
  if (!desfecho.ok) return { desfecho, paraMascarado: '' }
  // A send can succeed with some addresses refused. Those are left out here; when recusados is
  // absent, all the recipients count.
  const receberam = destino.emails.filter(email => !desfecho.recusados?.includes(email))
  const paraMascarado = mascarar(receberam)
  await banco.transacao(async t => {
    const envios = await t.ler(caminhoDosEnvios(raiz, guardada.id))
    // Joins old and new without repeats: with a and b stored and b and c receiving now, the list
    // becomes a, b, c. Replacing it would drop people who hold an earlier link.
    t.mesclar(caminhoDosEnvios(raiz, guardada.id), { emails: [...new Set([...(envios?.emails ?? []), ...receberam])] })
    t.atualizar(`${raiz}/checklists_execucoes/${guardada.id}`, {
      relatorio: { enviadoEm: agoraEmISO(), paraMascarado },
    })
  })
  return { desfecho, paraMascarado }
}
