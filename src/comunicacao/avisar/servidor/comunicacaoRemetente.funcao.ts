/*
 * Connects, removes and tries out the e-mail accounts a company sends from. The list of senders
 * lives in a config document while host, user and password stay in the vault, so connecting and
 * removing change both in one transaction. Connecting first completes the blank fields from what
 * was saved or from the provider, then leaves conectarConta to prove the login before anything is
 * written.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { emailValido } from '@/data/texto/email'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { enderecosDe, normalizarConfigDaComunicacao } from '../configDaComunicacao'
import { PROVEDORES, provedorDo, SEM_SERVIDOR } from '../provedores'
import { DOCUMENTO_DA_COMUNICACAO, DOCUMENTO_DO_EMAIL, type Remetente, remetentePrincipal } from '../tipos'
import { conectarConta, entradaDaConta, umTexto } from './conectarConta'
import { esquecerLigacao, type Ligacao, lerLigacao } from './contasDoAmbiente'
import { enviarAvisoOuRecusar } from './enviarAviso'

const aConectar = z.object({
  ...entradaDaConta,
  acao: z.literal('conectar'),
  id: umTexto.default(''),
  nome: umTexto.default(''),
  email: umTexto.refine(emailValido, 'O endereço do remetente não é um e-mail.'),
  usuario: umTexto.default(''),
  servidor: umTexto.default(''),
  porta: entradaDaConta.porta.optional(),
  provedor: umTexto.default(''),
})
/**
 * The literal type is kept through A, so the union below can tell the requests apart.
 */
const deUmaConta = <A extends string>(acao: A) => z.object({ acao: z.literal(acao), id: umTexto.min(1) })

const caminhoDa = ({ ator }: Contexto) => `orgs/${ator.orgId}/config/${DOCUMENTO_DA_COMUNICACAO}` as const

type AConectar = z.output<typeof aConectar>

/** O que se deixou vazio é o que já estava guardado; ao mudar de provedor, ou num remetente novo, o que o provedor usa. */
async function ligacaoDe({ id, email, ...pedido }: AConectar, contexto: Contexto): Promise<Omit<Ligacao, 'senha'>> {
  const { remetentes } = normalizarConfigDaComunicacao(await contexto.banco.ler(caminhoDa(contexto)), null)
  const anterior = remetentes.find(remetente => remetente.id === id)
  const noMesmo = anterior && provedorDo(anterior.provedor) === provedorDo(pedido.provedor)
  // A vault that does not open counts as nothing saved: the password comes with every request, so
  // the account can still be connected again.
  const guardada = noMesmo ? await lerLigacao(contexto, contexto.ator.orgId, id).catch(() => null) : null
  const doProvedor = PROVEDORES[provedorDo(pedido.provedor)]
  // What was typed comes first, then what was saved, then the provider's default.
  const host = pedido.servidor || guardada?.host || doProvedor.servidor
  recusarSe(!host && SEM_SERVIDOR)
  // O usuário que era o próprio endereço acompanha-o.
  const outroUsuario = guardada?.usuario === anterior?.email ? '' : guardada?.usuario
  // Say the saved user and the old address are both a@x: changing the address to b@x with the user
  // left blank gives b@x, while a separate user 'smtp1' is kept.
  return {
    host,
    porta: pedido.porta ?? guardada?.porta ?? doProvedor.porta,
    usuario: pedido.usuario || outroUsuario || email,
  }
}

/** Um remetente novo, ou de novo o que já existe. */
async function conectar(pedido: AConectar, contexto: Contexto): Promise<string> {
  const { senha, nome, email, responderPara, provedor } = pedido
  const id = pedido.id || novoId()
  // The callback reads the list again inside the transaction, since it may have changed while the
  // server was being tried.
  await conectarConta(contexto, id, { ...(await ligacaoDe(pedido, contexto)), senha, nome, email }, async t => {
    const { remetentes } = normalizarConfigDaComunicacao(await t.ler(caminhoDa(contexto)), null)
    const anterior = remetentes.find(remetente => remetente.id === id)
    // Removed meanwhile: throwing here undoes the transaction, so no password is kept for a sender
    // that is gone.
    if (pedido.id && !anterior) throw recusa('Este remetente não existe mais.')
    const criadoEm = anterior?.criadoEm ?? agoraEmISO()
    const remetente: Remetente = { id, nome, email, responderPara, provedor, criadoEm }
    // The whole array is written; a sender that already exists keeps its place in it.
    t.mesclar(caminhoDa(contexto), {
      remetentes: anterior ? remetentes.map(r => (r.id === id ? remetente : r)) : [...remetentes, remetente],
    })
  })
  return id
}

/** As áreas e os avisos que saíam por ele passam ao seguinte. */
const remover = (id: string, contexto: Contexto): Promise<void> =>
  contexto.banco.transacao(async t => {
    const { remetentes } = normalizarConfigDaComunicacao(await t.ler(caminhoDa(contexto)), null)
    const remetente = remetentes.find(r => r.id === id)
    // Removing it twice is harmless: nothing is written and the trail gets no second entry.
    if (!remetente) return
    // Comparing by reference works because remetente came out of this same array.
    t.mesclar(caminhoDa(contexto), { remetentes: remetentes.filter(r => r !== remetente) })
    await esquecerLigacao(contexto, contexto.ator.orgId, id, t)
    anotarAcaoNaTrilha(t, contexto.ator, {
      colecao: 'config',
      docId: DOCUMENTO_DA_COMUNICACAO,
      alvo: remetente.email,
      resumo: `Tirou o remetente ${remetente.email}.`,
    })
  })

async function enderecoDaConta(id: string, contexto: Contexto): Promise<string | undefined> {
  // The main account is kept in a document of its own, not among the remetentes.
  if (id === remetentePrincipal)
    return (await contexto.banco.ler(`orgs/${contexto.ator.orgId}/config/${DOCUMENTO_DO_EMAIL}`))?.email
  const { remetentes } = normalizarConfigDaComunicacao(await contexto.banco.ler(caminhoDa(contexto)), null)
  return remetentes.find(remetente => remetente.id === id)?.email
}

/** Diz a quem a mandou: quem entra só com um usuário não tem e-mail, e vê-a chegar à própria conta que se experimenta. */
async function testar(soPor: string, contexto: Contexto): Promise<string> {
  const { orgId: ambiente, perfil, email, nome } = contexto.ator
  // The first address found wins: the profile's, the login's, then that of the account being
  // tried.
  const [para = ''] = enderecosDe([perfil?.email, email, await enderecoDaConta(soPor, contexto)])
  // soPor names the account to try, and a refusal is thrown, so the address is returned only when
  // the message went out.
  await enviarAvisoOuRecusar(contexto, {
    ambiente,
    aviso: 'sistema.teste-de-conexao',
    motivo: `teste:${soPor}`,
    soPor,
    para,
    carta: {
      assunto: 'Teste de conexão',
      texto: `Olá, ${nome}.\n\nSe esta mensagem chegou, a conta de e-mail está pronta para enviar os avisos do sistema.`,
    },
  })
  return para
}

/** As contas de e-mail das áreas; só a experiência serve também à principal. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [aConectar, deUmaConta('remover'), deUmaConta('testar')]),
  quem: administraAEmpresaToda,
  async executar(pedido, contexto): Promise<{ id: string; para?: string }> {
    if (pedido.acao === 'conectar') return { id: await conectar(pedido, contexto) }
    if (pedido.acao === 'testar') return { id: pedido.id, para: await testar(pedido.id, contexto) }
    await remover(pedido.id, contexto)
    return { id: pedido.id }
  },
})
