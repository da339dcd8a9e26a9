/*
 * Carries out what the coordination decides on two kinds of waiting case: a change of PIX key or
 * phone asked for by a provider, and a registration that was held back. Each decision first reads
 * the case again inside the transaction and refuses if it has already been settled, then writes
 * the outcome with its author. Functions that leave a photo without use answer its address, since
 * the file itself is deleted by the caller after the transaction.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { reservarChaves } from '@/data/servidor/reservarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { fiscalDeclarado } from '../../convite/servidor/fiscalDeclarado'
import type { HistoricoDoPrestador } from '../../tipos'
import { fotosDoPedido } from '../fotosDoPedido'
import { chavePedida, finalEscondido, ROTULOS_DO_PIX } from '../pixDoPrestador'

/**
 * Written in place of a value to take the field out of the record, where `null` would keep the
 * field with nothing in it.
 */
const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

const contar = (t: Transacao, ator: Ator, ficha: Prestador, mudancas: HistoricoDoPrestador['mudancas']): void => {
  t.criar(`orgs/${ator.orgId}/prestadores_historico/${novoId()}`, {
    prestadorId: ficha.id,
    nome: ficha.nome,
    em: agoraEmISO(),
    origem: 'aprovacao-link',
    por: ator.nome,
    porUid: ator.uid,
    mudancas,
    trocouRosto: false,
  })
}

/**
 * Without a key it gives a dash; with a key but no type the label is empty, and `trim` removes the
 * space left in front.
 */
const chaveEmPalavras = ({ pixTipo, pixChave }: Pick<Prestador, 'pixTipo' | 'pixChave'>): string =>
  pixChave ? `${pixTipo ? ROTULOS_DO_PIX[pixTipo] : ''} ${finalEscondido(pixChave)}`.trim() : '—'

interface Decisao {
  prestadorId: string
  /** O momento do pedido que a pessoa viu: se ela pediu outra coisa depois, decide-se de novo. */
  pedidoEm: string
  motivo?: string
}

/**
 * Shared first step of approving and refusing. It throws before anything is written, so the
 * callers can count on a record whose pending request is the one that was on screen.
 */
async function lerPedido(t: Transacao, ator: Ator, { prestadorId, pedidoEm }: Decisao) {
  const caminho = `orgs/${ator.orgId}/prestadores/${prestadorId}` as const
  const ficha = await t.ler(caminho)
  const pedido = ficha?.alteracaoPendente
  if (!ficha || !pedido) throw recusa('Este pedido já foi decidido.')
  if (pedido.em !== pedidoEm) throw recusa('A pessoa mudou o pedido enquanto você decidia. Confira de novo.')
  return { caminho, ficha, pedido }
}

/** Decidido o pedido, as fotos de quem o fez já não servem: responde os endereços delas, para saírem do depósito. */
async function largarFotos(t: Transacao, ator: Ator, { id, alteracaoPendente }: Prestador): Promise<string[]> {
  const fotos = fotosDoPedido(alteracaoPendente)
  const uso = `orgs/${ator.orgId}/prestadores_links/${id}` as const
  // With no photos in the request this stops at 0 and the link record is not read.
  const retrato = fotos.length && (await t.ler(uso))?.retrato
  // The portrait may be one of the photos about to be deleted; clearing it keeps the link record
  // from pointing at a file that is gone.
  if (retrato && fotos.includes(retrato)) t.atualizar(uso, { retrato: null })
  return fotos
}

export async function aprovarPedido(t: Transacao, ator: Ator, decisao: Decisao): Promise<string[]> {
  const { caminho, ficha, pedido } = await lerPedido(t, ator, decisao)
  const { pixTipo, pixTitular = '', telefone } = pedido
  // Empty when only the phone was asked for. `chave` is then empty too, its spread adds nothing,
  // and the current PIX fields stay as they are.
  const pixChave = chavePedida(ficha)
  // `pixAlteradoPeloLink` keeps the previous key and type beside the new one, with who approved it
  // and when it was requested.
  const chave = pixChave && {
    pixTipo: pixTipo ?? 'cpf',
    pixChave,
    pixTitular,
    pixAlteradoPeloLink: {
      em: agoraEmISO(),
      deTipo: ficha.pixTipo ?? null,
      deChave: ficha.pixChave ?? null,
      aprovadoPor: ator.nome,
      aprovadoPorUid: ator.uid,
      pedidoEm: pedido.em,
    },
  }
  const mudanca = { ...chave, ...(telefone && { telefone }) }
  t.atualizar(caminho, {
    ...mudanca,
    alteracaoPendente: APAGAR,
    pedidoDecidido: { decisao: 'aprovado', porUid: ator.uid, porNome: ator.nome },
  })
  // Both copies still carry `alteracaoPendente`, so the trail shows a difference only in the
  // fields of `mudanca`.
  anotarNaTrilha(t, ator, {
    acao: 'alteracao',
    colecao: 'prestadores',
    docId: ficha.id,
    antes: { ...ficha },
    depois: { ...ficha, ...mudanca },
  })
  contar(t, ator, ficha, [
    ...(pixChave
      ? [
          {
            campo: 'Chave PIX (pedido aprovado)',
            de: chaveEmPalavras(ficha),
            para: chaveEmPalavras({ pixTipo, pixChave }),
          },
        ]
      : []),
    ...(telefone
      ? [
          {
            campo: 'Telefone (pedido aprovado)',
            de: finalEscondido(ficha.telefone),
            para: finalEscondido(telefone),
          },
        ]
      : []),
  ])
  // `ficha` is the copy read before the update, so it still holds the request whose photos have to
  // go.
  return largarFotos(t, ator, ficha)
}

export async function recusarPedido(t: Transacao, ator: Ator, decisao: Decisao): Promise<string[]> {
  const { caminho, ficha } = await lerPedido(t, ator, decisao)
  // Counted after trimming: "  ok  " has 2 characters and is refused, although the request schema
  // accepts it. The check comes before the first write.
  const motivo = decisao.motivo?.trim() ?? ''
  if (motivo.length < 5) throw recusa('Escreva o motivo da recusa.')
  t.atualizar(caminho, {
    alteracaoPendente: APAGAR,
    pedidoDecidido: { decisao: 'recusado', porUid: ator.uid, porNome: ator.nome, motivo },
  })
  contar(t, ator, ficha, [
    { campo: 'Pedido de troca de PIX/telefone', de: 'pedido pelo link', para: `RECUSADO — ${motivo}` },
  ])
  return largarFotos(t, ator, ficha)
}

/** A ficha, o rosto e a decisão entram juntos, ou nada entra: sem isso, o CPF ficaria preso a uma ficha sem rosto. */
export async function aceitarBloqueio(t: Transacao, ator: Ator, bloqueioId: string): Promise<string> {
  const raiz = `orgs/${ator.orgId}`
  const caso = await t.ler(`${raiz}/cadastro_bloqueios/${bloqueioId}`)
  const pendente = caso?.pendente
  // Only `pendente` is tested, not `decisao`: `marcar` empties it on either outcome, so a case
  // cannot be accepted twice, nor after a refusal.
  if (!caso || !pendente) throw recusa('sem cadastro guardado')
  const id = novoId()
  // The id is chosen first because the keys are reserved in its name; the record created below
  // must use the same one.
  const dono = await reservarChaves(t, ator.orgId, { colecao: 'prestadores', id, dados: pendente })
  // An answer here is the id of the record that already holds the key; its name goes into the
  // refusal.
  if (dono) {
    const { nome = 'outra pessoa' } = (await t.ler(`${raiz}/prestadores/${dono}`)) ?? {}
    throw recusa(
      `Este CPF já tem a ficha de ${nome}. Abra a ficha que existe (e refaça o rosto por ela, se for a mesma pessoa) em vez de criar outra.`,
    )
  }
  const agora = agoraEmISO()
  // Face data, tax data and PIX are taken out so that `dados` holds only what belongs in the
  // provider record as it is.
  const { descriptor, descriptorV2, amostras, contribuinte, telefone = '', pixChave, pixTipo, ...dados } = pendente
  const fotoUrl = caso.fotoTentativaUrl
  // Blank fields are dropped, but `telefone` is put back even when empty. A key without a type is
  // taken as `cpf`.
  const prestador = {
    ...Object.fromEntries(Object.entries(dados).filter(([, v]) => v !== undefined && v !== null && v !== '')),
    telefone,
    ...(pixChave && { pixTipo: pixTipo ?? 'cpf', pixChave }),
    ...(fotoUrl && { fotoUrl }),
    temBiometria: true,
    status: 'Ativo',
    provisorio: true,
    origemCadastro: 'link',
    antifraudeLiberadoPor: ator.nome || 'coordenação',
    antifraudeLiberadoEm: agora,
    criadoEm: new Date(),
    atualizadoEm: new Date(),
  } satisfies CamposDe<'prestadores'>
  t.criar(`${raiz}/prestadores/${id}`, prestador)
  // The face gets an id of its own. The id equal to the person's is where `ativarRosto` looks for
  // a face remade in the field app.
  t.criar(`${raiz}/biometria_eventos/${novoId()}`, {
    funcionarioId: id,
    nome: pendente.nome,
    descriptor,
    ativo: true,
    fotoUrl: fotoUrl ?? null,
    ...(descriptorV2 && { descriptorV2, descriptorV2Em: agora }),
    ...(amostras?.length && { amostras: amostras.map(d => ({ d })), amostrasOrigem: 'cadastro' }),
  })
  if (contribuinte) t.criar(`${raiz}/prestadores_fiscal/${id}`, fiscalDeclarado(id, contribuinte, agora))
  marcar(t, ator, bloqueioId, 'aceito')
  anotarNaTrilha(t, ator, { acao: 'criacao', colecao: 'prestadores', docId: id, antes: null, depois: prestador })
  return id
}

/**
 * Closes the case for both outcomes. The photo address is left alone here: after an acceptance the
 * new record uses that same photo.
 */
const marcar = (t: Transacao, ator: Ator, bloqueioId: string, decisao: 'aceito' | 'recusado'): void => {
  t.atualizar(`orgs/${ator.orgId}/cadastro_bloqueios/${bloqueioId}`, {
    decisao,
    decididoPor: ator.nome || 'coordenação',
    decididoEm: agoraEmISO(),
    pendente: null,
    temCadastro: false,
  })
}

const JA_DECIDIDO = 'Este caso já foi decidido.'

const lerCaso = (t: Transacao, { orgId }: Ator, bloqueioId: string) =>
  t.ler(`orgs/${orgId}/cadastro_bloqueios/${bloqueioId}`)

/** Do caso recusado fica o nome, para se saber quem foi. Responde a foto, para sair do depósito. */
export async function recusarBloqueio(t: Transacao, ator: Ator, bloqueioId: string): Promise<string[]> {
  const caso = await lerCaso(t, ator, bloqueioId)
  // Dois da coordenação no mesmo caso: o segundo não desdiz o primeiro.
  if (!caso || caso.decisao) throw recusa(JA_DECIDIDO)
  marcar(t, ator, bloqueioId, 'recusado')
  // Beyond what `marcar` closes, a refusal drops the contact and photo, and cancels a release
  // given earlier.
  t.atualizar(`orgs/${ator.orgId}/cadastro_bloqueios/${bloqueioId}`, {
    telefone: APAGAR,
    fotoTentativaUrl: APAGAR,
    liberadoEm: null,
  })
  return caso.fotoTentativaUrl ? [caso.fotoTentativaUrl] : []
}

/** O caso recusado volta a estar aberto: a pessoa pode tentar outra vez. */
export async function liberarBloqueio(t: Transacao, ator: Ator, bloqueioId: string): Promise<void> {
  const caso = await lerCaso(t, ator, bloqueioId)
  // An undecided case can be released as well; only a missing or accepted one is refused.
  recusarSe((!caso || caso.decisao === 'aceito') && JA_DECIDIDO)
  // Without `decisao` the case can be decided again. A registration emptied by an earlier refusal
  // does not come back, so there is nothing to accept until a new one is stored.
  t.atualizar(`orgs/${ator.orgId}/cadastro_bloqueios/${bloqueioId}`, {
    decisao: APAGAR,
    liberadoEm: agoraEmISO(),
    liberadoPor: ator.nome || 'coordenação',
    liberadoUsadoEm: null,
  })
}
