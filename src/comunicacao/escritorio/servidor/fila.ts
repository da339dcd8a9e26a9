import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO, diaNoFuso } from '@/data/calendario/fuso'
import { podeSairAgora } from '../../conversas/janelas'
import type { Desfecho, PedidoAoPrograma } from '../protocolo'
import type { AjustesDoConector, EstadoDoConector } from '../tipos'
import { cabemHoje, tetoDiarioDeConvites } from '../waQrMotor/publico'
import { normalizarRitmo } from '../waQrMotor/ritmo'
import { lerAjustes, mudarAjustes } from './ajustes'
import { convitesLigados } from './convites'
import { ESPECIES, type Item, JaNaoSePede } from './especies'
import { colecaoDo, lugarDe } from './lugares'

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })
/** O que foi dito a alguém está na conversa; o item que acabou não guarda outra cópia, nem o link do grupo. */
const SEM_CONTEUDO = { texto: APAGAR, nome: APAGAR }

const UMA_HORA_MS = 3_600_000
const SEM_NOTICIA = 'O computador levou o pedido e não disse o que houve.'

interface Comando {
  /** O ensaio não manda nada a ninguém: não tem por que esperar. */
  ensaio?: true
}

const proximoDa = async (t: Transacao, ambiente: string, envio: 'critica' | 'massa'): Promise<Item | undefined> =>
  (
    await t.buscar<Item>(colecaoDo(ambiente, 'wa_qr_fila'), {
      filtros: [
        ['estado', '==', 'pendente'],
        ['envio', '==', envio],
      ],
      ordem: [['criadoEm', 'asc']],
      limite: 1,
    })
  )[0]

/** O horário, a pausa desde o anterior, e quantos já saíram nesta hora e neste dia. */
async function podeSairUmConvite(
  { banco }: Meios,
  ambiente: string,
  { ritmo, usoDoDia, proximoConviteEm = '' }: AjustesDoConector,
): Promise<boolean> {
  const agora = Date.now()
  if (!podeSairAgora('massa', agora) || proximoConviteEm > agoraEmISO() || !cabemHoje(usoDoDia, agora)) return false
  const naHora = await banco.contar(colecaoDo(ambiente, 'wa_qr_fila'), {
    filtros: [
      ['tipo', '==', 'convite'],
      ['tomadoEm', '>=', new Date(agora - UMA_HORA_MS).toISOString()],
    ],
  })
  return naHora < normalizarRitmo(ritmo).tetoPorHora && convitesLigados(banco, ambiente)
}

/** A pausa muda de um convite para o outro: uma cadência certa é o que denuncia uma máquina. */
async function contarConvite(t: Transacao, ambiente: string, { ritmo, usoDoDia }: AjustesDoConector): Promise<void> {
  const { intervaloMinMs, intervaloMaxMs } = normalizarRitmo(ritmo)
  const agora = Date.now()
  const pausa = intervaloMinMs + Math.random() * (intervaloMaxMs - intervaloMinMs)
  await mudarAjustes(t, ambiente, {
    proximoConviteEm: new Date(agora + pausa).toISOString(),
    usoDoDia: { dia: diaNoFuso(agora), convites: tetoDiarioDeConvites - cabemHoje(usoDoDia, agora) + 1 },
  })
}

const cancelar = (t: Transacao, ambiente: string, id: string, motivo: string): unknown =>
  t.atualizar(lugarDe(ambiente, 'wa_qr_fila', id), {
    estado: 'cancelado',
    motivo,
    feitoEm: agoraEmISO(),
    ...SEM_CONTEUDO,
  })

/** O número que já se desligou não se desliga outra vez: o pedido que ficou na fila derrubaria o que se ligar depois. */
export async function esquecerDesconexao(t: Transacao, ambiente: string): Promise<void> {
  const urgentes = await t.buscar<Item>(colecaoDo(ambiente, 'wa_qr_fila'), {
    filtros: [
      ['estado', '==', 'pendente'],
      ['envio', '==', 'critica'],
    ],
  })
  for (const { id, tipo } of urgentes)
    if (tipo === 'desconectar') cancelar(t, ambiente, id, 'O número já estava desconectado.')
}

type Tomado = { id: string } & PedidoAoPrograma

/** Toma o item para o programa; nulo quando ele já não faz sentido, e a vez é de outro. */
async function tomar(t: Transacao, ambiente: string, item: Item): Promise<Tomado | null> {
  const caminho = lugarDe(ambiente, 'wa_qr_fila', item.id)
  try {
    const pedido = await ESPECIES[item.tipo].pedir(t, ambiente, item)
    t.atualizar(caminho, {
      estado: 'tomado',
      tomadoEm: agoraEmISO(),
      ...(item.tipo === 'convite' && 'texto' in pedido && { texto: pedido.texto }),
    })
    return { id: item.id, ...pedido }
  } catch (erro) {
    if (!(erro instanceof JaNaoSePede)) throw erro
    cancelar(t, ambiente, item.id, erro.message)
    return null
  }
}

/** O que houve com um pedido. Contado outra vez, ou tarde demais, não muda nada. */
export const contarDesfecho = (
  { banco }: Meios,
  ambiente: string,
  { id, ...relato }: Desfecho,
  { ensaio }: Comando = {},
): Promise<void> =>
  banco.transacao(async t => {
    const caminho = lugarDe(ambiente, 'wa_qr_fila', id)
    const item = await t.ler<Item>(caminho)
    const { estado, motivo = '' } = relato
    if (!item || item.estado === estado) return
    // O que alguém mandou de novo só deixa de sair se a primeira vez, afinal, saiu.
    const aceita =
      item.estado === 'tomado' || (['incerta', 'pendente', 'erro'].includes(item.estado) && estado === 'enviado')
    if (!aceita) return
    t.atualizar(caminho, { estado, motivo, feitoEm: agoraEmISO(), ...(estado === 'enviado' && SEM_CONTEUDO) })
    await ESPECIES[item.tipo].contar(t, ambiente, item, { ...relato, ...(ensaio && { ensaio }) })
  })

/** O programa só pede outro depois de dizer o que houve: o que ele deixou por dizer fica em dúvida, e não se repete. */
async function darPorIncertos(meios: Meios, ambiente: string): Promise<void> {
  const tomados = await meios.banco.buscar<Item>(colecaoDo(ambiente, 'wa_qr_fila'), {
    filtros: [['estado', '==', 'tomado']],
  })
  for (const { id } of tomados) await contarDesfecho(meios, ambiente, { id, estado: 'incerta', motivo: SEM_NOTICIA })
}

const temNumero = async ({ banco }: Meios, ambiente: string): Promise<boolean> =>
  (await banco.ler<EstadoDoConector>(lugarDe(ambiente, 'wa_qr_estado')))?.estado === 'conectado'

/** O pedido seguinte; nulo quando não há nenhum, ou quando os que há ainda têm de esperar. */
export async function proximoPedido(meios: Meios, ambiente: string, { ensaio }: Comando = {}): Promise<Tomado | null> {
  if (!ensaio) {
    await darPorIncertos(meios, ambiente)
    // Sem o número ligado, o programa só poderia dizer de cada um que não saiu.
    if (!(await temNumero(meios, ambiente))) return null
  }
  for (;;) {
    const resposta = await meios.banco.transacao(async t => {
      const urgente = await proximoDa(t, ambiente, 'critica')
      if (urgente) return { pedido: await tomar(t, ambiente, urgente) }
      const ajustes = await lerAjustes(t, ambiente)
      if (!ensaio && !(await podeSairUmConvite(meios, ambiente, ajustes))) return null
      const convite = await proximoDa(t, ambiente, 'massa')
      if (!convite) return null
      const pedido = await tomar(t, ambiente, convite)
      if (pedido) await contarConvite(t, ambiente, ajustes)
      return { pedido }
    })
    if (!resposta) return null
    if (resposta.pedido) return resposta.pedido
  }
}
