import type { PartesDe } from '@nuvem/comum/colecoes'
import type { Filtro } from '@nuvem/comum/consulta'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Registro, Transacao } from '@nuvem/servidor/banco'
import { MINUTOS_DO_CODIGO } from '@nuvem/servidor/codigos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { motivoDoErro } from '@/sessao/erros/frases'
import { enviarPeloOficial } from '../../atender/servidor/enviarPeloOficial'
import { caminhoDaConversa, caminhoDaMensagem } from '../../atender/servidor/mandarMensagem'
import { ficouIncerto, valeRepetir } from '../../atender/servidor/plataforma'
import { janelaDoCliente } from '../../conversas/janelas'
import type { ItemDaFilaWhatsApp, MensagemWhatsApp } from '../../tipos'
import { avisosPorId } from '../catalogoDeAvisos'
import { ehUrgente, passouDaHora, proximaTentativa, proximoDaFila } from '../filaDoWhatsApp'
import { esquecerConteudo, lerConteudo } from './conteudoNaFila'
import { impedimentoDe } from './mandarPorWhatsApp'

type Item = Registro<ItemDaFilaWhatsApp>

/** Quem tomou uma mensagem e não disse mais nada em tanto tempo morreu no meio. */
const ABANDONADA_MS = 5 * 60_000
const PESSOAS_AO_MESMO_TEMPO = 5
/** A rotina seguinte continua: nenhuma prende a vez por muito tempo. */
const PRAZO_DA_VOLTA_MS = 20 * 60_000

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

const filaDo = (ambiente: string) => `orgs/${ambiente}/wa_fila` as const
const caminhoDo = (ambiente: string, id: string) => `${filaDo(ambiente)}/${id}` as const

const POR_ACABAR: readonly ItemDaFilaWhatsApp['estado'][] = ['pendente', 'saindo']
export const AINDA_SAI: Filtro = ['estado', 'in', [...POR_ACABAR]]

type Mudanca = PartesDe<'wa_fila'> & Pick<ItemDaFilaWhatsApp, 'estado'>

/** Acabada a mensagem, tenha ou não saído, já não fica guardado o código nem o link que ela levava. */
async function mudar(meios: Meios, t: Transacao, ambiente: string, id: string, mudanca: Mudanca): Promise<void> {
  const acabou = !POR_ACABAR.includes(mudanca.estado)
  t.atualizar(caminhoDo(ambiente, id), { ...(acabou && { tentarEm: APAGAR }), ...mudanca })
  if (acabou) await esquecerConteudo(meios, ambiente, id, t)
}

/** Um código já não abre nada depois do prazo dele. */
const validadeDo = ({ aviso }: Item): number | undefined =>
  avisosPorId.get(aviso)?.modeloWhatsapp?.categoria === 'AUTHENTICATION' ? MINUTOS_DO_CODIGO : undefined

/** De todos os que perguntem ao mesmo tempo, só um leva cada mensagem, e ninguém leva a seguinte antes de esta sair. */
const tomarProximo = ({ banco }: Meios, ambiente: string, chave: string, urgentes: boolean): Promise<Item | null> =>
  banco.transacao(async t => {
    const dela = await t.buscar(filaDo(ambiente), {
      filtros: [['chave', '==', chave], AINDA_SAI],
    })
    const proximo = proximoDaFila(dela, urgentes, Date.now())
    if (!proximo) return null
    const tomada = { estado: 'saindo', tentativas: (proximo.tentativas ?? 0) + 1, tomadoEm: agoraEmISO() } as const
    t.atualizar(caminhoDo(ambiente, proximo.id), tomada)
    return { ...proximo, ...tomada }
  })

class PerdeuAVez extends Error {}

/** Só muda a mensagem quem ainda a tem: outro pode tê-la dado por abandonada. */
async function conferirAVez(t: Transacao, ambiente: string, { id, tomadoEm }: Item): Promise<void> {
  const atual = await t.ler(caminhoDo(ambiente, id))
  if (atual?.estado !== 'saindo' || atual.tomadoEm !== tomadoEm) throw new PerdeuAVez()
}

const concluir = (meios: Meios, ambiente: string, item: Item, mudanca: Mudanca): Promise<void> =>
  meios.banco.transacao(async t => {
    await conferirAVez(t, ambiente, item)
    await mudar(meios, t, ambiente, item.id, mudanca)
  })

/** O texto livre só chega a quem escreveu há pouco; aos outros vai o modelo. */
async function corpoDo(meios: Meios, ambiente: string, { id, chave }: Item) {
  const { banco } = meios
  const { texto, modelo } = (await lerConteudo(meios, ambiente, id)) ?? {}
  const conversa = texto ? await banco.ler(caminhoDaConversa(ambiente, chave)) : null
  if (texto && janelaDoCliente(conversa?.janelaClienteEm, Date.now()).aberta) return { texto }
  return modelo ? { modelo } : null
}

/** O que fica escrito depois de uma falha. O que pode ter saído não se repete. */
function depoisDaFalha({ tentativas = 1 }: Item, erro: unknown): Mudanca {
  const motivo = motivoDoErro(erro)
  const tentarEm = valeRepetir(erro) && proximaTentativa(tentativas, Date.now())
  if (tentarEm) return { estado: 'pendente', motivo, tentarEm, mensagemId: APAGAR }
  return { estado: 'erro', motivo, ...(ficouIncerto(erro) && { incerto: true }) }
}

async function mandar(meios: Meios, ambiente: string, item: Item): Promise<void> {
  const encerrar = (estado: ItemDaFilaWhatsApp['estado'], motivo: string) =>
    concluir(meios, ambiente, item, { estado, motivo })

  const aviso = avisosPorId.get(item.aviso)
  if (!aviso) return encerrar('cancelado', 'o sistema já não manda este aviso')
  if (passouDaHora(item, Date.now(), validadeDo(item)))
    return encerrar('erro', item.motivo ? `Não saiu a tempo: ${item.motivo}` : 'Não saiu a tempo')
  const impedimento = await impedimentoDe(meios, ambiente, aviso, item)
  if (impedimento?.passageiro) {
    const tentarEm = proximaTentativa(1, Date.now())
    return concluir(meios, ambiente, item, { estado: 'pendente', motivo: impedimento.motivo, tentarEm, tentativas: 0 })
  }
  if (impedimento) return encerrar(impedimento.estado, impedimento.motivo)
  const corpo = await corpoDo(meios, ambiente, item)
  if (!corpo) return encerrar('erro', 'A pessoa não escreveu nas últimas 24 horas, e este aviso não tem um modelo')

  const desfecho = await enviarPeloOficial(meios, ambiente, {
    para: { telefone: item.telefone, nome: item.nomeContato },
    corpo,
    filaId: item.id,
    async aoComecar(t, mensagemId) {
      await conferirAVez(t, ambiente, item)
      t.atualizar(caminhoDo(ambiente, item.id), { mensagemId })
    },
  }).then(
    (): Mudanca => ({ estado: 'enviado', enviadoEm: agoraEmISO(), motivo: APAGAR }),
    erro => {
      if (erro instanceof PerdeuAVez) throw erro
      return depoisDaFalha(item, erro)
    },
  )
  await concluir(meios, ambiente, item, desfecho)
}

/** Tudo o que esta pessoa pode receber agora. */
export async function mandarAPessoa(meios: Meios, ambiente: string, chave: string, urgentes: boolean): Promise<void> {
  for (;;) {
    const item = await tomarProximo(meios, ambiente, chave, urgentes)
    if (!item) return
    await mandar(meios, ambiente, item).catch(erro => {
      if (!(erro instanceof PerdeuAVez)) throw erro
    })
  }
}

/** O servidor morreu com ela nas mãos. Sem uma mensagem escrita, não chegou a sair; com uma, é ela que diz. */
const retomar = (meios: Meios, ambiente: string, abandonado: Item): Promise<void> =>
  meios.banco.transacao(async t => {
    const item = await t.ler(caminhoDo(ambiente, abandonado.id))
    if (item?.estado !== 'saindo' || item.tomadoEm !== abandonado.tomadoEm) return
    const agora = (mudanca: Mudanca) => mudar(meios, t, ambiente, item.id, mudanca)
    const mensagem = item.mensagemId && (await t.ler(caminhoDaMensagem(ambiente, item.mensagemId)))
    if (!mensagem) return agora({ estado: 'pendente', mensagemId: APAGAR })
    if (mensagem.status && mensagem.status !== 'erro') return agora({ estado: 'enviado', enviadoEm: mensagem.em })
    const motivo = mensagem.erro || 'O servidor parou no meio do envio: a mensagem pode ter saído.'
    if (!mensagem.status) t.atualizar(caminhoDaMensagem(ambiente, mensagem.id), { status: 'erro', erro: motivo })
    return agora({ estado: 'erro', incerto: true, motivo })
  })

/** O que ficou para trás: fora do horário, à espera de nova tentativa, ou nas mãos de um servidor que morreu. */
export async function andarComAFila(meios: Meios, ambiente: string): Promise<void> {
  const comeco = Date.now()
  const noEstado = (estado: ItemDaFilaWhatsApp['estado']) =>
    meios.banco.buscar(filaDo(ambiente), {
      filtros: [['estado', '==', estado]],
      ordem: [['criadoEm', 'asc']],
    })
  for (const item of await noEstado('saindo'))
    if (Date.parse(item.tomadoEm ?? '') < comeco - ABANDONADA_MS) await retomar(meios, ambiente, item)

  const porAtender = new Map(
    (await noEstado('pendente')).map(item => [`${item.chave}/${ehUrgente(item)}`, item]),
  ).values()
  const atender = async () => {
    for (const item of porAtender) {
      if (Date.now() - comeco > PRAZO_DA_VOLTA_MS) return
      await mandarAPessoa(meios, ambiente, item.chave, ehUrgente(item))
    }
  }
  await Promise.all(Array.from({ length: PESSOAS_AO_MESMO_TEMPO }, atender))
}

/** A plataforma conta depois o que houve: o que ela aceitou pode não chegar, e o que ficou em dúvida pode ter chegado. */
export async function anotarNaFila(
  meios: Meios,
  t: Transacao,
  ambiente: string,
  { filaId, status, erro }: Pick<MensagemWhatsApp, 'filaId' | 'status' | 'erro'>,
): Promise<void> {
  const item = filaId && (await t.ler(caminhoDo(ambiente, filaId)))
  if (!item) return
  if (status === 'erro') await mudar(meios, t, ambiente, item.id, { estado: 'erro', motivo: erro ?? '' })
  else if (item.incerto) {
    const chegou: Mudanca = { estado: 'enviado', enviadoEm: agoraEmISO(), incerto: APAGAR, motivo: APAGAR }
    await mudar(meios, t, ambiente, item.id, chegou)
  }
}
