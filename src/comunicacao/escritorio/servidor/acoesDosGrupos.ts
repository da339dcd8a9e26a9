/*
 * Creates groups on the office number and handles their invitations, links and reserve number.
 * Requests are checked here and become work for the office computer's queue, while `wa_qr_grupos`
 * keeps the state of the group and its guests. Inviting and re-inviting share `chamarQuemPuder`
 * and differ in the function that sorts people into those to call and those skipped with a reason.
 * Actions on an existing group read it with `lerGrupo` inside their own transaction, so they
 * decide on its current state.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { AcoesDoConector } from '../../contratos'
import { quemPediuParaSair } from '../../conversas/servidor/recebeMassa'
import { tiposDeGrupo } from '../direitos'
import type { ConvidadoDoGrupo, GrupoDoWhatsAppQr } from '../tipos'
import {
  type Convidados,
  chaveDoConvidado,
  donosDosNumeros,
  impedimentoDoCadastro,
  MESMO_CELULAR,
  montarConvidados,
  naoEntraram,
  noGrupo,
  novoConvidado,
  podeConvidar,
  podeReenviarConvite,
} from '../waQrMotor/convidados'
import { estimativaDaFila } from '../waQrMotor/ritmo'
import { lerAjustes } from './ajustes'
import { chamar, exigirConvitesLigados, type Grupo, porNaFila } from './convites'
import { lerEscolhidos } from './escolhidos'
import type { Item } from './especies'
import { colecaoDo, lugarDe } from './lugares'

type Pede<A extends keyof AcoesDoConector> = AcoesDoConector[A]['pede']
type Responde<A extends keyof AcoesDoConector> = AcoesDoConector[A]['responde']

/**
 * A missing group, a kind the person may not handle and a group out of reach all give the same
 * refusal, so the answer does not reveal which it was.
 */
async function lerGrupo(t: Transacao, { ator }: Contexto, grupoId: string): Promise<Grupo> {
  const grupo = await t.ler<GrupoDoWhatsAppQr>(lugarDe(ator.orgId, 'wa_qr_grupos', grupoId))
  const alcanca =
    grupo &&
    tiposDeGrupo(ator).includes(grupo.tipo) &&
    estaAoAlcance('wa_qr_grupos', ator, { id: grupoId, dados: grupo as unknown as DadosCrus })
  if (!alcanca) throw recusa('Este grupo não existe mais.')
  return grupo
}

/** Um grupo no número do escritório, com estes convidados. O computador o cria, e depois os convites saem um a um. */
export async function criarGrupo(pedido: Pede<'criarGrupo'>, contexto: Contexto): Promise<Responde<'criarGrupo'>> {
  const { ator, banco } = contexto
  const { chave, tipo, nome, descricao, postoId, pessoas, modo, confirmado, publico } = pedido
  recusarSe(!tiposDeGrupo(ator).includes(tipo) && 'Só quem cuida de eventos cria grupos de diárias.')
  recusarSe(!nome && 'Dê um nome ao grupo.')
  recusarSe(tipo === 'trabalho' && !postoId && 'Escolha o posto do grupo.')
  // Automatic mode needs both the confirmation and a posto in `publico`; manual mode skips these
  // two checks.
  recusarSe(modo === 'automatico' && !confirmado && 'Confirme o envio automático antes de criar o grupo.')
  recusarSe(modo === 'automatico' && !publico?.posto && 'O envio automático precisa de um posto.')
  // Both postos count, the group's and the audience's. An absent one is filtered out so that it is
  // not checked as a value.
  await conferirLimites(contexto, { posto: [postoId, publico?.posto].filter(id => id !== undefined) })
  await exigirConvitesLigados(banco, ator.orgId)
  // Built before `umaVez`, so a refused list leaves neither a group nor a queue item behind.
  const lista = montarConvidados(await lerEscolhidos(banco, ator.orgId, pessoas, ator))
  if (!lista.ok) throw recusa(lista.motivo)
  const { convidados, classe, aConvidar } = lista

  return contexto.umaVez(chave, async t => {
    const { reserva, ritmo } = await lerAjustes(t, ator.orgId)
    const grupoId = novoId()
    // Guests who cannot be invited are saved too, so their reasons stay with the group. `reserva`
    // starts as `pendente` only when a reserve number is set.
    t.gravar(lugarDe(ator.orgId, 'wa_qr_grupos', grupoId), {
      tipo,
      nome,
      descricao,
      modo,
      classe,
      convidados,
      ...(postoId && { postoId }),
      ...(publico && { publico }),
      ...(reserva && { reserva: { estado: 'pendente' } }),
      criadoEm: agoraEmISO(),
      criadoPor: ator.nome,
    } satisfies Omit<GrupoDoWhatsAppQr, 'id'>)
    // Only the creation is queued here; no invitation is called at this step, because the group
    // has no link yet.
    porNaFila(t, ator.orgId, { tipo: 'criar-grupo', grupoId, nome })
    // Those left out are listed in the reply but not counted in the estimate: with ten people and
    // two of them `fora`, the reply names the two and the time covers `aConvidar`.
    const fora = Object.values(convidados).filter(({ situacao }) => situacao === 'fora')
    return {
      grupoId,
      aConvidar,
      fora: fora.map(({ nome, motivo }) => ({ nome, motivo: motivo ?? '' })),
      estimativa: estimativaDaFila(aConvidar, ritmo),
    }
  })
}

interface Pulado {
  /**
   * The person's key, as given by `chaveDoConvidado`; the `chave` inside a guest is that of the
   * phone number.
   */
  chave: string
  nome: string
  motivo: string
}

/** Chama quem pode ser chamado, e diz dos outros por que não. */
async function chamarQuemPuder(
  contexto: Contexto,
  grupoId: string,
  escolher: (grupo: Grupo) => Promise<{ aChamar: Convidados; pulados: Pulado[] }>,
): Promise<Responde<'convidar'>> {
  const { ator, banco } = contexto
  await exigirConvitesLigados(banco, ator.orgId)
  return banco.transacao(async t => {
    const grupo = await lerGrupo(t, contexto, grupoId)
    // The choice rests on the guest list just read in this transaction, not on what the screen was
    // showing.
    const { aChamar, pulados } = await escolher(grupo)
    const enfileirados = Object.keys(aChamar).length
    // With nobody to call, nothing is written and the reply still brings the reasons.
    if (enfileirados) chamar(t, ator.orgId, grupo, aChamar)
    const { ritmo } = await lerAjustes(t, ator.orgId)
    return { enfileirados, pulados, estimativa: estimativaDaFila(enfileirados, ritmo) }
  })
}

const pessoaDaChave = (chave: string): Pick<ConvidadoDoGrupo, 'tipo' | 'id'> | null => {
  // The id is everything after the first underscore: `prestador_a_b` gives type `prestador` and id
  // `a_b`. Text that does not match gives null.
  const [, tipo, id] = /^(colaborador|prestador)_(.+)$/.exec(chave) ?? []
  return id ? { tipo: tipo as ConvidadoDoGrupo['tipo'], id } : null
}

const OUTRA_CLASSE = 'Funcionário e prestador de eventos não podem ficar no mesmo grupo (risco de vínculo trabalhista).'

export async function convidar(
  { grupoId, pessoas }: Pede<'convidar'>,
  contexto: Contexto,
): Promise<Responde<'convidar'>> {
  const { ator, banco } = contexto
  // Repeated keys count once, and those that cannot be read vanish in the `flatMap`; the request
  // is refused only if none is left.
  const pedidas = [...new Set(pessoas)].flatMap(chave => pessoaDaChave(chave) ?? [])
  recusarSe(!pedidas.length && 'Escolha quem vai receber o convite.')
  const escolhidos = await lerEscolhidos(banco, ator.orgId, pedidas, ator)
  return chamarQuemPuder(contexto, grupoId, async ({ convidados, classe }) => {
    const aChamar: Convidados = {}
    const pulados: Pulado[] = []
    // Maps each phone number to the person who holds it in the group, to catch two people with the
    // same phone.
    const numeros = donosDosNumeros(convidados)
    for (const escolhido of escolhidos) {
      const chave = chaveDoConvidado(escolhido)
      const anterior = convidados[chave]
      const novo = novoConvidado(escolhido, null)
      const comOMesmoNumero = numeros.get(novo.chave)
      // The first reason found wins, from the registration to the mix of classes, presence in the
      // group, a shared phone and, last, `podeConvidar`. A check that finds nothing yields a falsy
      // value and hands over to the next.
      const motivo =
        impedimentoDoCadastro(escolhido) ??
        ((escolhido.classe !== classe && OUTRA_CLASSE) ||
          (anterior && noGrupo(anterior) && 'Já está no grupo.') ||
          (comOMesmoNumero !== undefined && comOMesmoNumero !== chave && MESMO_CELULAR) ||
          podeConvidar(anterior, Date.now()).motivo)
      if (motivo) pulados.push({ chave, nome: novo.nome, motivo })
      else {
        // Someone invited before keeps the rest of their entry, while name and phone are refreshed
        // from the registration.
        aChamar[chave] = anterior ? { ...anterior, nome: novo.nome, chave: novo.chave, final: novo.final } : novo
        // Recorded at once so that the rest of this same request sees it: if two chosen people
        // share a phone, the first is called and the second skipped.
        numeros.set(novo.chave, chave)
      }
    }
    return { aChamar, pulados }
  })
}

export async function reenviarConvite(
  { grupoId, todos, chaves = [] }: Pede<'reenviarConvite'>,
  contexto: Contexto,
): Promise<Responde<'reenviarConvite'>> {
  // Read once for the whole request, ahead of the transaction.
  const sairam = await quemPediuParaSair(contexto.banco, contexto.ator.orgId)
  return chamarQuemPuder(contexto, grupoId, async ({ convidados, link }) => {
    const aChamar: Convidados = {}
    const pulados: Pulado[] = []
    for (const chave of todos ? naoEntraram(convidados).map(chaveDoConvidado) : new Set(chaves)) {
      // Keys come from the request, so a word such as `constructor` must not match something
      // inherited by the object. An unknown key is passed over and appears in neither list.
      const convidado = Object.hasOwn(convidados, chave) ? convidados[chave] : undefined
      if (!convidado) continue
      // The opt-out is looked up by phone key, not by person key, so it holds for whoever uses
      // that number.
      const momento = { temLink: !!link, agoraMs: Date.now(), saiu: sairam.has(convidado.chave) }
      const { motivo } = podeReenviarConvite(convidado, momento)
      if (motivo) pulados.push({ chave, nome: convidado.nome, motivo })
      else aChamar[chave] = convidado
    }
    return { aChamar, pulados }
  })
}

/**
 * States of an item whose work is still ahead or under way.
 */
const POR_FAZER: ReadonlySet<string> = new Set<Item['estado']>(['pendente', 'tomado'])

/** Renova o link; de um grupo que o computador não chegou a criar, manda criá-lo de novo. */
export async function renovarLink({ grupoId }: Pede<'renovarLink'>, contexto: Contexto): Promise<object> {
  const { ator, banco } = contexto
  await banco.transacao(async t => {
    const grupo = await lerGrupo(t, contexto, grupoId)
    // A group without `jid` has not been confirmed as created in WhatsApp, so there is no link to
    // renew and creation is asked for again.
    const tipo = grupo.jid ? 'renovar-link' : 'criar-grupo'
    const doGrupo = await t.buscar<Item>(colecaoDo(ator.orgId, 'wa_qr_fila'), {
      filtros: [
        ['grupoId', '==', grupoId],
        ['tipo', '==', tipo],
      ],
    })
    // One open request of each type is enough for a group; another would repeat the same work.
    recusarSe(
      doGrupo.some(({ estado }) => POR_FAZER.has(estado)) && 'O pedido já está na fila do computador do escritório.',
    )
    // After an uncertain creation, asking again could produce a second group, so a person has to
    // look first. A group that has its `jid` is not held back by this.
    recusarSe(
      !grupo.jid &&
        doGrupo.some(({ estado }) => estado === 'incerta') &&
        'Não se sabe se o grupo foi criado. Confira no celular do chip e peça a quem cuida da conexão que mande de novo.',
    )
    porNaFila(t, ator.orgId, { tipo, grupoId, nome: grupo.nome })
  })
  return {}
}

export async function promoverReserva({ grupoId }: Pede<'promoverReserva'>, contexto: Contexto): Promise<object> {
  const { ator, banco } = contexto
  await banco.transacao(async t => {
    const [grupo, { reserva }] = await Promise.all([lerGrupo(t, contexto, grupoId), lerAjustes(t, ator.orgId)])
    recusarSe(!reserva && 'Não há um número reserva. Quem cuida da conexão o escolhe na aba Conexão.')
    recusarSe(!grupo.jid && 'O grupo ainda não foi criado no WhatsApp.')
    porNaFila(t, ator.orgId, { tipo: 'promover-reserva', grupoId, nome: grupo.nome })
    // Goes back to `pendente` and clears the reason of an earlier attempt, in the same transaction
    // as the queue item.
    t.mesclar(lugarDe(ator.orgId, 'wa_qr_grupos', grupoId), { reserva: { estado: 'pendente', motivo: '' } })
  })
  return {}
}
