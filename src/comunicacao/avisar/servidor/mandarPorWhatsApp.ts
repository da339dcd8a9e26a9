import { novoId } from '@nuvem/comum/caminhos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AvisoDoSistema, IdDoAviso } from '@/data/salas/aviso'
import { DOCUMENTO_DA_CONEXAO, DOCUMENTO_DOS_ENVIOS } from '../../conversas/conexao'
import { itemDeEnvioLigado } from '../../conversas/rotulos'
import { pediuParaSair } from '../../conversas/servidor/recebeMassa'
import { chaveDaConversa, telefoneGuardado } from '../../conversas/telefone'
import type { ItemDaFilaWhatsApp, ModeloPreenchido } from '../../tipos'
import { DOCUMENTO_DOS_CANAIS, numeroLeva } from '../canais'
import { avisosPorId } from '../catalogoDeAvisos'
import { avisoLigado, normalizarConfigDaComunicacao } from '../configDaComunicacao'
import { type DesfechoDoEnvio, DOCUMENTO_DA_COMUNICACAO } from '../tipos'
import { guardarConteudo } from './conteudoNaFila'
import { donosDaOrigem, type OrigemDoEnvio } from './donosDaOrigem'

export interface PedidoPorWhatsApp {
  ambiente: string
  /** Um dos que têm `chaveWhatsapp`. */
  aviso: IdDoAviso
  /** De cada uma sai uma mensagem só, por mais que se peça. Sem ela, cada pedido é uma mensagem. */
  chave?: string
  para: { nome: string; telefone: string | null | undefined }
  /** O que entra em {{1}}, {{2}}… do modelo do aviso. */
  valores?: readonly string[]
  botao?: string
  /** Um modelo que a empresa escolheu, no lugar do que o aviso traz. */
  modelo?: { nome: string; idioma: string }
  /** Vai no lugar do modelo a quem escreveu há menos de 24 horas. */
  texto?: string
  origem?: OrigemDoEnvio
}

const IDIOMA = 'pt_BR'

function modeloDo(
  { modeloWhatsapp }: AvisoDoSistema,
  { modelo, valores = [], botao }: PedidoPorWhatsApp,
): ModeloPreenchido | undefined {
  const nome = modelo?.nome ?? modeloWhatsapp?.nome
  return nome ? { nome, idioma: modelo?.idioma ?? IDIOMA, valores: [...valores], ...(botao && { botao }) } : undefined
}

interface Impedimento {
  estado: 'sem-destino' | 'cancelado'
  motivo: string
  bloqueado?: true
  /** Passa quando alguém religar o número. */
  passageiro?: true
}

/** Pergunta-se ao pôr na fila, e de novo quando chega a vez: no meio, alguém pode ter desligado o aviso ou escrito SAIR. */
export async function impedimentoDe(
  { banco }: Meios,
  ambiente: string,
  aviso: AvisoDoSistema,
  item: ItemDaFilaWhatsApp,
): Promise<Impedimento | undefined> {
  const config = `orgs/${ambiente}/config` as const
  const { interruptor } = aviso
  const [conexao, envios, canais, central, doInterruptor, saiu] = await Promise.all([
    banco.ler(`${config}/${DOCUMENTO_DA_CONEXAO}`),
    banco.ler(`${config}/${DOCUMENTO_DOS_ENVIOS}`),
    banco.ler(`${config}/${DOCUMENTO_DOS_CANAIS}`),
    banco.ler(`${config}/${DOCUMENTO_DA_COMUNICACAO}`),
    interruptor ? banco.ler(`${config}/${interruptor.doc}`) : null,
    item.chave && item.envio === 'massa' ? pediuParaSair(banco, ambiente, item.chave) : false,
  ])
  const impedimentos: (Impedimento | false)[] = [
    !item.telefone && { estado: 'sem-destino', motivo: 'sem um celular que sirva' },
    !conexao?.conectado && {
      estado: 'cancelado',
      motivo: 'o número oficial do WhatsApp não está conectado',
      passageiro: true,
    },
    !numeroLeva(canais, 'oficial', item.envio) && {
      estado: 'cancelado',
      motivo: 'o número oficial não leva este tipo de mensagem (Canais de envio)',
      bloqueado: true,
    },
    aviso.obrigatorio !== true &&
      !itemDeEnvioLigado(envios, item.item) && {
        estado: 'cancelado',
        motivo: 'este aviso está desligado na Conexão do WhatsApp',
        bloqueado: true,
      },
    !avisoLigado(aviso, normalizarConfigDaComunicacao(central, null), {
      ...(interruptor && { [interruptor.doc]: doInterruptor }),
    }) && {
      estado: 'cancelado',
      motivo: 'este aviso está desligado na Central de Comunicação',
      bloqueado: true,
    },
    saiu && { estado: 'cancelado', motivo: 'a pessoa escreveu SAIR' },
  ]
  return impedimentos.find(impedimento => !!impedimento)
}

const AINDA_VALE: ReadonlySet<string> = new Set<ItemDaFilaWhatsApp['estado']>(['pendente', 'saindo', 'enviado'])

/**
 * Como `enviarAviso`, para o número oficial: põe a mensagem em `wa_fila`, de onde ela sai sozinha no horário do aviso.
 * `ok` diz que ela está na fila; o que houve depois fica no registro dela.
 */
export async function mandarPorWhatsApp(meios: Meios, pedido: PedidoPorWhatsApp): Promise<DesfechoDoEnvio> {
  const { ambiente, chave, para, texto, origem } = pedido
  const aviso = avisosPorId.get(pedido.aviso)
  if (!aviso?.chaveWhatsapp) throw new Error(`O aviso "${pedido.aviso}" não vai por WhatsApp.`)
  const id = chave ? `c${resumoDe(chave)}` : novoId()
  const modelo = modeloDo(aviso, pedido)
  const item: ItemDaFilaWhatsApp = {
    id,
    aviso: aviso.id,
    item: aviso.chaveWhatsapp,
    estado: 'pendente',
    envio: aviso.envio ?? 'transacional',
    nomeContato: para.nome,
    telefone: telefoneGuardado(para.telefone),
    chave: chaveDaConversa(para.telefone),
    criadoEm: agoraEmISO(),
    ...(origem && { refColecao: origem.colecao, refId: origem.id }),
    ...(await donosDaOrigem(meios.banco, ambiente, origem)),
  }
  const impedimento = await impedimentoDe(meios, ambiente, aviso, item)
  return meios.banco.transacao(async t => {
    const caminho = `orgs/${ambiente}/wa_fila/${id}` as const
    const anterior = await t.ler(caminho)
    if (anterior && AINDA_VALE.has(anterior.estado)) return { ok: true }
    if (anterior?.incerto) return { ok: false, motivo: anterior.motivo ?? '' }
    const { id: _, ...dados } = item
    if (!impedimento) {
      t.gravar(caminho, dados)
      await guardarConteudo(meios, ambiente, id, { ...(modelo && { modelo }), ...(texto && { texto }) }, t)
      return { ok: true }
    }
    const { estado, motivo, bloqueado } = impedimento
    t.gravar(caminho, { ...dados, estado, motivo })
    return { ok: false, motivo, ...(bloqueado && { bloqueado }) }
  })
}
