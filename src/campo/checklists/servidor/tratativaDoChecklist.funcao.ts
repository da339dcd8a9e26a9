/*
 * Handles the life of corrective actions: listing who can take one, assigning, resolving,
 * reopening and cancelling it, opening those an execution still lacks, and giving the text of a
 * checklist's QR plate. A single function receives a request told apart by its acao field and
 * passes it to the matching handler. The handlers that change an action go through mudarAcao,
 * which rereads it in a transaction, lets the handler refuse or decide, and writes the change
 * together with its history entry and audit record. Permission is checked in layers: role first,
 * then checklist care, then reach over the particular record.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Registro } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { compararTexto } from '@/data/texto/basico'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA, QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'
import { type AcaoDoChecklist, type EntradaDoHistorico, lerAcao } from '../acoes'
import { cuidaDosChecklists } from '../direitos'
import { MAXIMO_DE_FOTOS_POR_ITEM, MAXIMO_DE_VIDEOS_POR_ITEM } from '../limites'
import { abrirAcoes } from './planoDeAcao'
import { textoDaPlaca } from './provaDaPlaca'

const Texto = z.string().trim().max(1_000)
/**
 * Trimming runs before the minimum, so a reason made only of spaces is refused too.
 */
const Motivo = Texto.min(1, 'Escreva o motivo.')
/**
 * Limits only the count and length of the paths; resolver checks which checklist they belong to,
 * since that needs the stored action.
 */
const Caminhos = (maximo: number) => z.array(z.string().max(500)).max(maximo)

const Pedido = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('pessoas'), acaoId: umId }),
  z.object({
    acao: z.literal('atribuir'),
    acaoId: umId,
    responsavelUid: z.string().max(128),
    prazo: z.string().refine(prazo => !prazo || ehDiaIso(prazo), 'Escolha um prazo que exista.'),
  }),
  z.object({
    acao: z.literal('resolver'),
    acaoId: umId,
    texto: Texto,
    fotos: Caminhos(MAXIMO_DE_FOTOS_POR_ITEM),
    videos: Caminhos(MAXIMO_DE_VIDEOS_POR_ITEM),
  }),
  z.object({ acao: z.literal('reabrir'), acaoId: umId, texto: Motivo }),
  z.object({ acao: z.literal('cancelar'), acaoId: umId, texto: Motivo }),
  z.object({ acao: z.literal('abrir'), execId: umId }),
  z.object({ acao: z.literal('qr'), modeloId: umId }),
])
/**
 * Picks the one variant of the request for a given acao, so each handler sees only its own fields.
 */
type Pedido<A extends z.infer<typeof Pedido>['acao']> = Extract<z.infer<typeof Pedido>, { acao: A }>

export interface PessoaDaTratativa {
  uid: string
  nome: string
  papel: string
}

interface Resposta {
  pessoas: PessoaDaTratativa[]
  texto: string
  nome: string
  abertas: number
}

/**
 * Partial because stored records may lack fields; lerAcao turns one into a full action.
 */
type Mudanca = Partial<AcaoDoChecklist>
/**
 * Only reading is required, so lerGuardada works with the database directly or inside a
 * transaction.
 */
type Leitor = Pick<Banco, 'ler'>

const SUMIU = 'Esta correção não existe mais.'
const conferirQueCuida = (ator: Ator): void => {
  if (!cuidaDosChecklists(ator)) throw new ErroDaNuvem('permission-denied', 'Só a central cuida das correções.')
}

/** A correção como está guardada, se a pessoa a alcança, ou se está no nome dela. */
async function lerGuardada(leitor: Leitor, ator: Ator, acaoId: string): Promise<Registro<Mudanca>> {
  const guardada = await leitor.ler(`orgs/${ator.orgId}/checklists_acoes/${acaoId}`)
  // Being the person responsible is enough on its own: someone assigned an action can read it even
  // when the usual reach rule would not give it to them.
  const alcanca =
    guardada &&
    (guardada.responsavelUid === ator.uid ||
      estaAoAlcance('checklists_acoes', ator, { id: acaoId, dados: { ...guardada } }))
  // Missing and out of reach share one message, so the reply does not reveal that the action
  // exists.
  if (!alcanca) throw recusa(SUMIU)
  return guardada
}

/** Quem pode receber a correção: quem vai à rua e alcança o posto dela. */
async function pessoasPara(contexto: Contexto, acaoId: string): Promise<PessoaDaTratativa[]> {
  // Reading through lerGuardada first means the list of people is given only to someone who can
  // see the action.
  const acao = lerAcao(await lerGuardada(contexto.banco, contexto.ator, acaoId), acaoId)
  const { postoId, clienteId } = acao
  // Reach is asked over the checklist model at this post and client, hence checklistId as the id
  // and not the action's own.
  const local = { id: acao.checklistId, postoId, clienteId }
  const atores = await quemAlcanca(contexto, contexto.ator.orgId, 'checklists', local, quem =>
    temPapel(quem, ...NA_RUA),
  )
  return atores
    .map(({ uid, nome, role }) => ({ uid, nome, papel: role ?? '' }))
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

/** Muda uma correção que a pessoa alcança, com a linha do histórico. `decidir` lança o que impede. */
async function mudarAcao(
  { banco, ator }: Contexto,
  acaoId: string,
  decidir: (
    acao: AcaoDoChecklist,
    guardada: Registro<Mudanca>,
  ) => {
    /**
     * What the handler decides: the fields to change, and the history entry without its time and
     * author, which are added here.
     */
    mudanca: Mudanca
    passo: Pick<EntradaDoHistorico, 'tipo' | 'texto'>
  },
): Promise<void> {
  const caminho = `orgs/${ator.orgId}/checklists_acoes/${acaoId}` as const
  await banco.transacao(async t => {
    // Read again inside the transaction, so the decision rests on the current status: if two
    // people resolve the same action, the second finds it closed and is refused.
    const guardada = await lerGuardada(t, ator, acaoId)
    const acao = lerAcao(guardada, acaoId)
    // A refusal thrown here leaves the transaction before any write, so neither the action nor the
    // audit trail changes.
    const { mudanca, passo } = decidir(acao, guardada)
    const entrada: EntradaDoHistorico = { em: agoraEmISO(), porNome: ator.nome, ...passo }
    // Keeps the latest 50 entries: when there are already 50, the new one pushes out the oldest.
    const depois = { ...mudanca, historico: [...acao.historico, entrada].slice(-50) }
    t.atualizar(caminho, depois)
    // Written in the same transaction as the change, so the trail has no entry for a change that
    // failed and no change goes without one.
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'checklists_acoes',
      docId: acaoId,
      antes: guardada,
      depois: { ...guardada, ...depois },
    })
  })
}

async function atribuir(contexto: Contexto, { acaoId, responsavelUid, prazo }: Pedido<'atribuir'>) {
  // An empty responsavelUid means removing the person, so there is nobody to look up; mudarAcao
  // still checks reach in that case.
  const pessoas = responsavelUid ? await pessoasPara(contexto, acaoId) : []
  const responsavel = pessoas.find(({ uid }) => uid === responsavelUid)
  // The choice is checked against the list built on the server, so a uid sent by hand for someone
  // outside it is refused.
  recusarSe(!!responsavelUid && !responsavel && 'Esta pessoa não pode receber a correção deste posto.')
  await mudarAcao(contexto, acaoId, acao => {
    recusarSe(acao.status !== 'aberta' && 'Esta correção já foi encerrada. Reabra-a para a passar a alguém.')
    // Same person means only the deadline is being set, and the entry becomes 'prazo' without a
    // name. Removing the person with no deadline gives 'atribuida' with "sem responsável, sem
    // prazo".
    const mesma = acao.responsavelUid === responsavelUid
    const responsavelNome = responsavel?.nome ?? ''
    return {
      mudanca: { responsavelUid, responsavelNome, prazo },
      passo: {
        tipo: mesma ? 'prazo' : 'atribuida',
        texto: [!mesma && (responsavelNome || 'sem responsável'), prazo ? `até ${diaBr(prazo)}` : 'sem prazo']
          .filter(Boolean)
          .join(', '),
      },
    }
  })
}

async function resolver(contexto: Contexto, { acaoId, texto, fotos, videos }: Pedido<'resolver'>) {
  const { ator } = contexto
  // Text or a photo is needed; a video alone does not count.
  recusarSe(!texto && !fotos.length && 'Conte o que foi feito ou tire a foto da correção.')
  await mudarAcao(contexto, acaoId, (acao, guardada) => {
    // The person responsible may close their own action; anyone else has to be someone who cares
    // for checklists. It is checked here because it depends on the stored action.
    if (acao.responsavelUid !== ator.uid) conferirQueCuida(ator)
    recusarSe(acao.status !== 'aberta' && 'Esta correção já foi encerrada.')
    // The slash after the execution's id matters: for e1, a path under e10 does not match. Paths
    // with two dots are refused because they could match the prefix and still lead elsewhere.
    const daExecucao = (pasta: string) => (caminho: string) =>
      caminho.startsWith(`orgs/${ator.orgId}/${pasta}/${acao.execId}/`) && !caminho.includes('..')
    // An empty list passes, since every holds for no elements. Photos and videos live in different
    // folders, so each is checked against its own.
    const alheio = !fotos.every(daExecucao('checklists')) || !videos.every(daExecucao('checklists_videos'))
    recusarSe(alheio && 'As fotos não são deste checklist. Tire-as de novo.')
    // Taken once so that resolvidaEm and the time inside the resolution are identical.
    const em = agoraEmISO()
    return {
      mudanca: {
        status: 'resolvida',
        resolvidaEm: em,
        resolucao: { texto, fotos, videos, porNome: ator.nome, em },
        // As fotos de uma correção que não valeu continuam citadas: sem isto, seriam apagadas.
        ...(acao.resolucao && {
          resolucoesAnteriores: [...(guardada.resolucoesAnteriores ?? []), acao.resolucao].slice(-10),
        }),
      },
      passo: { tipo: 'resolvida', texto },
    }
  })
}

const reabrir = (contexto: Contexto, { acaoId, texto }: Pedido<'reabrir'>) =>
  mudarAcao(contexto, acaoId, ({ status }) => {
    // Both resolved and cancelled actions can be reopened; only an open one is refused.
    recusarSe(status === 'aberta' && 'Esta correção já está aberta.')
    // The old resolucao is left in place on purpose of the next step: when the action is resolved
    // again, resolver moves it into resolucoesAnteriores.
    return { mudanca: { status: 'aberta', resolvidaEm: '' }, passo: { tipo: 'reaberta', texto } }
  })

const cancelar = (contexto: Contexto, { acaoId, texto }: Pedido<'cancelar'>) =>
  mudarAcao(contexto, acaoId, ({ status }) => {
    // A resolved action cannot be cancelled directly; it has to be reopened first.
    recusarSe(status !== 'aberta' && 'Esta correção já foi encerrada.')
    return { mudanca: { status: 'cancelada' }, passo: { tipo: 'cancelada', texto } }
  })

function abrirPlano({ banco, ator }: Contexto, { execId }: Pedido<'abrir'>): Promise<number> {
  const raiz = `orgs/${ator.orgId}`
  // The execution is read in the same transaction that creates the actions, so they are built from
  // the state that was checked.
  return banco.transacao(async t => {
    const execucao = await t.ler(`${raiz}/checklists_execucoes/${execId}`)
    if (!execucao || !estaAoAlcance('checklists_execucoes', ator, { id: execId, dados: { ...execucao } }))
      throw recusa('Este checklist não existe mais.')
    // The count covers only actions created now, so it is 0 when nothing failed or all were
    // already open.
    return abrirAcoes(t, raiz, execucao, { em: agoraEmISO(), porNome: ator.nome })
  })
}

async function placa(contexto: Contexto, { modeloId }: Pedido<'qr'>) {
  const { banco, ator } = contexto
  const modelo = await banco.ler(`orgs/${ator.orgId}/checklists/${modeloId}`)
  // Reach over the model is checked before textoDaPlaca runs, because that call may create and
  // store a secret.
  if (!modelo || !estaAoAlcance('checklists', ator, { id: modeloId, dados: { ...modelo } }))
    throw recusa('Este checklist não existe mais.')
  return { texto: await textoDaPlaca(contexto, ator.orgId, modeloId), nome: modelo.nome }
}

export default funcao({
  entrada: Pedido,
  // A wide entry, because the person resolving may be a guard in the field; the narrower check
  // follows inside.
  quem: ator => temPapel(ator, ...QUEM_TRABALHA),
  async executar(pedido, contexto): Promise<Resposta> {
    // Gives each reply the same four fields, with a handler filling in only what it has to say.
    const nada: Resposta = { pessoas: [], texto: '', nome: '', abertas: 0 }
    // Resolving is the one request let through here, as resolver makes its own check once it knows
    // who is responsible.
    if (pedido.acao !== 'resolver') conferirQueCuida(contexto.ator)
    switch (pedido.acao) {
      case 'pessoas':
        return { ...nada, pessoas: await pessoasPara(contexto, pedido.acaoId) }
      case 'atribuir':
        await atribuir(contexto, pedido)
        return nada
      case 'resolver':
        await resolver(contexto, pedido)
        return nada
      case 'reabrir':
        await reabrir(contexto, pedido)
        return nada
      case 'cancelar':
        await cancelar(contexto, pedido)
        return nada
      case 'abrir':
        return { ...nada, abertas: await abrirPlano(contexto, pedido) }
      case 'qr':
        return { ...nada, ...(await placa(contexto, pedido)) }
    }
  },
})
