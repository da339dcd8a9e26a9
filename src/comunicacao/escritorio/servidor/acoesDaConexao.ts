/*
 * Handles the requests that look after the office computer's connection: its managers, pairing,
 * the QR code, the reserve number, the sending pace and the retry of a queued item. Changes to
 * stored data are made in the same transaction as their history entry, except for the pairing
 * code, which is made beforehand. Actions that need a paired computer read `wa_qr_estado` and
 * refuse before their first write. Disconnecting and retrying do not act on WhatsApp here; they
 * leave a pending item in the queue.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import type { AcoesDoConector } from '../../contratos'
import { celularValido, finalDoTelefone } from '../../conversas/telefone'
import { etiquetaDaPessoa } from '../../conversas/visibilidade'
import type { MensagemDoEscritorio } from '../../tipos'
import { podeCuidar } from '../direitos'
import type { ResponsaveisDaConexao } from '../tipos'
import { normalizarRitmo } from '../waQrMotor/ritmo'
import { mudarAjustes } from './ajustes'
import { porNaFila } from './convites'
import type { Item } from './especies'
import { anotarNoHistorico } from './historico'
import { lugarDe } from './lugares'
import { desparear, lerQr, novoCodigo } from './pareamento'

/**
 * Request and reply types both come from the contract under the same key, so a handler that drifts
 * from the contract no longer compiles.
 */
type Fazer<A extends keyof AcoesDoConector> = (
  pedido: AcoesDoConector[A]['pede'],
  contexto: Contexto,
) => Promise<AcoesDoConector[A]['responde']>

/**
 * A null state document stands for "no computer paired". Call it before writing, with the state
 * read in the same transaction.
 */
const exigirComputador = (estado: object | null) => recusarSe(!estado && 'Pareie primeiro o computador do escritório.')

export const candidatosDaConexao: Fazer<'candidatosDaConexao'> = async (_, contexto) => {
  const pessoas = await atoresDoAmbiente(contexto, contexto.ator.orgId)
  return {
    pessoas: pessoas.filter(podeCuidar).map(({ uid, nome, role }) => ({ uid, nome, papel: rotuloDoPapel(role ?? '') })),
  }
}

export const definirGestores: Fazer<'definirGestores'> = async ({ uids }, contexto) => {
  const { ator, banco } = contexto
  const pessoas = new Map((await atoresDoAmbiente(contexto, ator.orgId)).map(pessoa => [pessoa.uid, pessoa]))
  // Repeated uids collapse to their first appearance, which also fixes the order in which the list
  // is stored.
  const escolhidos = [...new Set(uids)]
  recusarSe(!escolhidos.length && 'Escolha ao menos uma pessoa.')
  await banco.transacao(async t => {
    const caminho = lugarDe(ator.orgId, 'wa_qr_gestores')
    const antes = await t.ler<ResponsaveisDaConexao>(caminho)
    // Looks first among those who have access now, then in the saved list, so that someone who has
    // left can still be named in the refusal below.
    const nomeDe = (uid: string) => pessoas.get(uid)?.nome ?? antes?.pessoas[uid]?.nome ?? 'Pessoa sem acesso'
    // A lista abre com quem já lá estava, e um deles pode ter saído da empresa.
    const naoPodem = escolhidos.filter(uid => !pessoas.has(uid) || !podeCuidar(pessoas.get(uid)!)).map(nomeDe)
    if (naoPodem.length)
      throw recusa(
        `Só pode entrar na lista quem é administrador ou atende o WhatsApp. Tire dela: ${naoPodem.join(', ')}.`,
      )
    const concedido = { concedidoPorNome: ator.nome, concedidoEm: agoraEmISO() }
    // People already listed keep their old entry, with its name and grant; newcomers get
    // `concedido`. If Ana was saved in May and Ana and Bia are chosen today, Ana still shows May
    // and Bia shows today. `uids`, `pessoas` and `veem` come from the same list and must stay in
    // step.
    t.gravar(caminho, {
      uids: escolhidos,
      pessoas: Object.fromEntries(
        escolhidos.map(uid => [uid, antes?.pessoas[uid] ?? { nome: nomeDe(uid), ...concedido }]),
      ),
      veem: escolhidos.map(etiquetaDaPessoa),
    } satisfies Omit<ResponsaveisDaConexao, 'id'>)
    // With no earlier list the history says that any administrator could do it, since there are no
    // names to show.
    const eram = Object.values(antes?.pessoas ?? {}).map(({ nome }) => nome)
    const agora = escolhidos.map(nomeDe).join(', ')
    const detalhe = `${eram.length ? `Eram ${eram.join(', ')}` : 'Era qualquer administrador'}; agora ${agora}`
    anotarNoHistorico(t, ator.orgId, ator, { acao: 'definirGestores', detalhe })
  })
  return {}
}

export const parear: Fazer<'parear'> = async (_, contexto) => {
  const { ator, banco } = contexto
  // The code comes first: if making it fails, no pairing is recorded in the history.
  const codigo = await novoCodigo(contexto, ator.orgId)
  await banco.transacao(async t => anotarNoHistorico(t, ator.orgId, ator, { acao: 'parear' }))
  return codigo
}

export const tirarComputador: Fazer<'desparear'> = async (_, contexto) => {
  const { ator, banco } = contexto
  await banco.transacao(async t => {
    // Read ahead of `desparear`, because both the check and the history entry need the state as it
    // was while still paired.
    const estado = await t.ler<{ computador?: string }>(lugarDe(ator.orgId, 'wa_qr_estado'))
    exigirComputador(estado)
    await desparear(contexto, t, ator.orgId)
    anotarNoHistorico(t, ator.orgId, ator, { acao: 'desparear', detalhe: estado?.computador ?? '' })
  })
  return {}
}

/**
 * Ten minutes, or 600,000 ms.
 */
const UMA_CONSULTA_AO_QR_MS = 10 * 60_000

/** Pergunta-se por ele a cada poucos segundos, e o histórico só conta a primeira. */
export const qr: Fazer<'qr'> = async (_, contexto) => {
  const { ator, banco } = contexto
  const lido = await lerQr(contexto, ator.orgId)
  if (!lido) return { qr: null }
  // Repeated questions write nothing, so the window runs from the last recorded one. Someone who
  // keeps the QR open from 10:00 is recorded then, and again only after 10:10.
  const desde = new Date(Date.now() - UMA_CONSULTA_AO_QR_MS).toISOString()
  const vistos = await banco.buscar<{ acao: string; quemUid: string }>(`orgs/${ator.orgId}/wa_qr_log`, {
    filtros: [['em', '>=', desde]],
  })
  // The query narrows by time alone; action and person are matched here, so one person's look does
  // not hide another's.
  if (!vistos.some(({ acao, quemUid }) => acao === 'qr' && quemUid === ator.uid))
    await banco.transacao(async t => anotarNoHistorico(t, ator.orgId, ator, { acao: 'qr' }))
  return { qr: lido }
}

export const desconectarNumero: Fazer<'desconectarNumero'> = async (_, { ator, banco }) => {
  await banco.transacao(async t => {
    exigirComputador(await t.ler(lugarDe(ator.orgId, 'wa_qr_estado')))
    // The number is disconnected when the computer takes this item from the queue, not when this
    // request returns.
    porNaFila(t, ator.orgId, { tipo: 'desconectar' })
    anotarNoHistorico(t, ator.orgId, ator, { acao: 'desconectarNumero' })
  })
  return {}
}

export const definirReserva: Fazer<'definirReserva'> = async ({ telefone }, { ator, banco }) => {
  const reserva = celularValido(telefone)
  // Blank text is let through and removes the reserve number; other text that `celularValido`
  // cannot turn into a number is refused.
  recusarSe(!!telefone.trim() && !reserva && 'O número reserva tem de ser um celular, com o código de área.')
  await banco.transacao(async t => {
    exigirComputador(await t.ler(lugarDe(ator.orgId, 'wa_qr_estado')))
    await mudarAjustes(t, ator.orgId, { reserva })
    const detalhe = reserva ? `Final ${finalDoTelefone(reserva)}` : 'Retirado'
    anotarNoHistorico(t, ator.orgId, ator, { acao: 'definirReserva', detalhe })
  })
  return {}
}

export const mudarRitmo: Fazer<'ritmo'> = async (pedido, { ator, banco }) => {
  // The normalized pace, not the one asked for, is what gets saved, recorded and returned, so the
  // screen shows the values in force.
  const ritmo = normalizarRitmo(pedido)
  await banco.transacao(async t => {
    exigirComputador(await t.ler(lugarDe(ator.orgId, 'wa_qr_estado')))
    await mudarAjustes(t, ator.orgId, { ritmo })
    const { intervaloMinMs, intervaloMaxMs, tetoPorHora } = ritmo
    // The limits are kept in milliseconds and told in seconds: 4000 and 9000 read "De 4 a 9
    // segundos".
    const detalhe = `De ${intervaloMinMs / 1_000} a ${intervaloMaxMs / 1_000} segundos, até ${tetoPorHora} por hora`
    anotarNoHistorico(t, ator.orgId, ator, { acao: 'ritmo', detalhe })
  })
  return { ritmo }
}

/** Só o que ficou em dúvida ou não saiu; um convite volta a passar por todas as perguntas quando chega a vez dele. */
export const reenviar: Fazer<'reenviar'> = async ({ itemId }, { ator, banco }) => {
  await banco.transacao(async t => {
    const caminho = lugarDe(ator.orgId, 'wa_qr_fila', itemId)
    // Reading the item inside the transaction makes a second click find it already `pendente` and
    // be refused, instead of queueing it twice.
    const item = await t.ler<Item>(caminho)
    if (!item || !['incerta', 'erro'].includes(item.estado))
      throw recusa('Esta mensagem já não está à espera de uma decisão. Atualize a página.')
    t.atualizar(caminho, { estado: 'pendente', motivo: '' })
    if (item.mensagemId) {
      const daMensagem = lugarDe(ator.orgId, 'wa_qr_mensagens', item.mensagemId)
      // The message is written back without its old `status`. If its document is gone, the
      // fallback has no `texto`, so no empty message is created.
      const { id: _, status: __, ...mensagem } = (await t.ler<MensagemDoEscritorio>(daMensagem)) ?? { id: '' }
      if ('texto' in mensagem) t.gravar(daMensagem, mensagem)
    }
    // The guest's entry in the group has to follow the item back to the queue, with the old reason
    // cleared, or the group would go on showing the earlier outcome.
    if (item.grupoId && item.convidado)
      t.mesclar(lugarDe(ator.orgId, 'wa_qr_grupos', item.grupoId), {
        convidados: { [item.convidado]: { situacao: 'na_fila', motivo: null, itemId } },
      })
    anotarNoHistorico(t, ator.orgId, ator, { acao: 'reenviar', detalhe: item.nome ?? '' })
  })
  return {}
}
