/*
 * Connects, disconnects and reports the official WhatsApp number of an environment. Connecting
 * asks the platform for the number, saves the connection with its secrets, and only then
 * subscribes the webhook; disconnecting goes the other way, removing the secrets before it
 * unsubscribes. Both record the act in the trail within the same transaction as the change.
 * Reading the status of one environment is open to those who attend, while changes require an
 * Admin and the full list a super admin.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { atendeOAmbiente, temPapel } from '@/sessao/permissoes/ator'
import type { StatusDaConexao } from '../../contratos'
import {
  CONEXAO_DE_TODAS,
  type ConexaoGuardada,
  DOCUMENTO_DA_CONEXAO,
  SEGREDOS_DA_CONEXAO,
} from '../../conversas/conexao'
import { atende } from '../../conversas/visibilidade'
import { enderecoDoWebhook } from '../webhook'
import { caminhoDaConexao } from './conta'
import { exigirAmbiente, umAmbiente } from './doAmbiente'
import { PlataformaDoWhatsApp, type SegredosDoWhatsApp } from './plataforma'

/**
 * Trimming comes before the length check, so a credential made only of spaces is refused and one
 * pasted with spaces around it is accepted without them.
 */
const umaCredencial = z.string().trim().min(1).max(1_000)
const credenciais = z.object({
  orgId: umAmbiente,
  phoneNumberId: umaCredencial,
  token: umaCredencial,
  verifyToken: umaCredencial,
  appSecret: umaCredencial,
  wabaId: umaCredencial,
})

/**
 * Name, subscription and date appear only while connected. The number appears whenever the
 * document has it, which includes a connection since turned off.
 */
const comoStatus = (conexao: ConexaoGuardada | null): StatusDaConexao => ({
  conectado: conexao?.conectado === true,
  numeroExibicao: conexao?.numeroExibicao ?? '',
  ...(conexao?.conectado && { nome: conexao.nome, inscrito: conexao.inscrito, conectadoEm: conexao.conectadoEm }),
  ...(conexao?.ensaio && { ensaio: true }),
})

const contar = (lote: Parameters<typeof anotarAcaoNaTrilha>[0], { ator }: Contexto, resumo: string) =>
  anotarAcaoNaTrilha(lote, ator, { colecao: 'config', docId: DOCUMENTO_DA_CONEXAO, alvo: 'WhatsApp oficial', resumo })

/**
 * A failed subscription is a result to show, not an error to throw: by then the connection is
 * already saved.
 */
interface InscricaoNaConta {
  ok: boolean
  motivo?: string
}

async function inscrever(
  { ajustes }: Contexto,
  orgId: string,
  plataforma: PlataformaDoWhatsApp,
  verifyToken: string,
): Promise<InscricaoNaConta> {
  // The platform needs a full public address to call, so without that setting no request is made.
  if (!ajustes.enderecoPublico) return { ok: false, motivo: 'falta o ajuste ENDERECO_PUBLICO neste servidor' }
  // The second handler turns a rejection into a reason, without its final full stop: "Sem acesso."
  // becomes "Sem acesso".
  return plataforma.inscrever(ajustes.enderecoPublico + enderecoDoWebhook(orgId), verifyToken).then(
    () => ({ ok: true }),
    ({ message }: Error) => ({ ok: false, motivo: message.replace(/\.$/, '') }),
  )
}

async function conectar(contexto: Contexto, pedido: z.output<typeof credenciais>) {
  // What remains in segredos is token, verifyToken and appSecret, and this is exactly what goes to
  // the vault. The two ids stay in the readable connection document.
  const { orgId, phoneNumberId, wabaId, ...segredos } = pedido
  const { ajustes, banco, cofre } = contexto
  const plataforma = new PlataformaDoWhatsApp(ajustes, segredos, { phoneNumberId, wabaId })
  // Asking for the number first also tests the credentials: if the platform refuses them, the
  // error leaves here and nothing has been saved.
  const { nome, numeroExibicao } = await plataforma.numero()
  const conexao: ConexaoGuardada = {
    conectado: true,
    inscrito: false,
    phoneNumberId,
    wabaId,
    numeroExibicao,
    nome,
    conectadoEm: agoraEmISO(),
  }
  // Antes de a plataforma conferir o endereço: é com estes segredos que ele responde.
  await banco.transacao(async t => {
    t.gravar(caminhoDaConexao(orgId), conexao)
    await cofre.guardar(orgId, SEGREDOS_DA_CONEXAO, segredos satisfies SegredosDoWhatsApp, t)
    contar(t, contexto, `Conectou o número ${numeroExibicao}.`)
  })
  const inscricaoWaba = await inscrever(contexto, orgId, plataforma, segredos.verifyToken)
  // inscrito starts false and turns true only after the platform accepts. When it refuses, the
  // number stays connected and the reason goes back to the caller.
  if (inscricaoWaba.ok) await banco.atualizar(caminhoDaConexao(orgId), { inscrito: true })
  return { nome, numero: numeroExibicao, inscricaoWaba }
}

async function desconectar(contexto: Contexto, orgId: string): Promise<void> {
  const { ajustes, banco, cofre } = contexto
  const conexao = await banco.ler<ConexaoGuardada>(caminhoDaConexao(orgId))
  // Disconnecting twice is harmless: the second time ends here, with no new entry in the trail.
  if (!conexao?.conectado) return
  // The secrets are read before they are deleted because unsubscribing needs them afterwards. If
  // the vault cannot give them, the disconnection goes ahead and only the unsubscribing is
  // skipped.
  const segredos = await cofre.ler<SegredosDoWhatsApp>(orgId, SEGREDOS_DA_CONEXAO).catch(() => null)
  await banco.transacao(async t => {
    t.atualizar(caminhoDaConexao(orgId), { conectado: false, inscrito: false })
    await cofre.apagar(orgId, SEGREDOS_DA_CONEXAO, t)
    contar(t, contexto, `Desconectou o número ${conexao.numeroExibicao}.`)
  })
  // Sem os segredos, o que ainda chegar já é recusado: se a plataforma não responder agora, nada se perde.
  if (segredos) await new PlataformaDoWhatsApp(ajustes, segredos, conexao).desinscrever().catch(() => {})
}

async function statusDeTodos({ ator, banco }: Contexto): Promise<Record<string, StatusDaConexao>> {
  // Environments the actor does not attend are left out before their connections are read. The
  // result is keyed by environment id.
  const ambientes = (await banco.buscar('orgs')).filter(({ id }) => atendeOAmbiente(ator, id))
  const status = ambientes.map(async ({ id }) => {
    const conexao = await banco.ler<ConexaoGuardada>(caminhoDaConexao(id))
    return [id, comoStatus(conexao)] as const
  })
  return Object.fromEntries(await Promise.all(status))
}

/** Conecta, desconecta e diz como está o número oficial. Os segredos vão para o cofre e nunca voltam. */
export default funcao({
  entrada: z.union([
    z.object({ orgId: umAmbiente, acao: z.enum(['status', 'desconectar']) }),
    z.object({ acao: z.literal('statusTodos') }),
    credenciais,
  ]),
  // This is the wide door; the finer limits for each action are applied inside executar.
  quem: ator => atende(ator) || ator.isSuperAdmin,
  async executar(pedido, contexto) {
    const { ator, banco } = contexto
    const exigir = (pode: boolean) => {
      if (!pode) throw recusa('Só um administrador mexe na conexão do WhatsApp.')
    }
    // Among the accepted shapes only statusTodos has no orgId, so its absence is enough to tell it
    // apart.
    if (!('orgId' in pedido)) {
      exigir(ator.isSuperAdmin)
      return { ambientes: await statusDeTodos(contexto) }
    }
    exigirAmbiente(ator, pedido.orgId)
    // Answered before the Admin check on purpose of order: moving it below would deny the status
    // to those who attend without that role.
    if ('acao' in pedido && pedido.acao === 'status')
      return comoStatus(await banco.ler<ConexaoGuardada>(caminhoDaConexao(pedido.orgId)))
    exigir(temPapel(ator, 'Admin'))
    // The Admin role alone does not settle it: the actor is also tested on administering the whole
    // company.
    recusarSe(!administraAEmpresaToda(ator) && CONEXAO_DE_TODAS)
    // With status already answered, an acao here can only be desconectar, and a request without
    // one carries credentials.
    if ('acao' in pedido) {
      await desconectar(contexto, pedido.orgId)
      return comoStatus(null)
    }
    return conectar(contexto, pedido)
  },
})
