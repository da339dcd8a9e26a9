/*
 * Takes one notice to one person, channel by channel, until none is left to try. The notice's own
 * document holds the state: each attempt is written to it, and the next channel is chosen from
 * what was written. Some channels answer at once; others only accept the message, and
 * `retomarAviso` picks the notice up again when the result is known. Obligatory notices also go by
 * e-mail first, whatever the other channels do.
 */
import type { Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, paraMs } from '@/data/calendario/fuso'
import { pediuParaSair } from '../../conversas/servidor/recebeMassa'
import { celularDaFicha, chaveDaConversa, telefoneDeEnvio } from '../../conversas/telefone'
import { guardarMensagem } from '../../escritorio/servidor/conversas'
import { porNaFila } from '../../escritorio/servidor/convites'
import { garantirGestores, lugarDe } from '../../escritorio/servidor/lugares'
import { limiteDoPulso } from '../../escritorio/waQrMotor/conector'
import { avisarNosTelefones } from '../../telefone/servidor/avisarNosTelefones'
import {
  type CanalUsado,
  comODesfecho,
  type DesfechoNoCanal,
  descricaoDoPlano,
  idDaMensagemDoAviso,
  proximoCanal,
} from '../avisoAPessoa'
import { DOCUMENTO_DOS_CANAIS, numeroLeva } from '../canais'
import { avisosPorId } from '../catalogoDeAvisos'
import type { AvisoAPessoa } from '../tipos'
import { enviarAviso } from './enviarAviso'
import { mandarPorWhatsApp } from './mandarPorWhatsApp'

const COLECAO_DOS_AVISOS = 'avisos_a_pessoas'

type Aviso = Registro<AvisoAPessoa>
type Ficha = Pick<Funcionario, 'id' | 'nome' | 'tel' | 'celular' | 'email'>
/**
 * A sender answers with an outcome: 'saiu' is done, 'em-voo' and 'aguardando' were handed over
 * with the end still unknown, 'sem-canal' could not be used for this person, and 'falhou' was
 * tried without success.
 */
type Envio = (meios: Meios, ambiente: string, aviso: Aviso, ficha: Ficha) => Promise<DesfechoNoCanal>

const caminhoDo = (ambiente: string, id: string) => `orgs/${ambiente}/${COLECAO_DOS_AVISOS}/${id}` as const
const semCanal = (motivo: string): DesfechoNoCanal => ({ houve: 'sem-canal', motivo })
/** De cada aviso sai uma carta e uma mensagem só, por mais que se retome. */
const chaveDo = ({ id }: Aviso): string => `pessoa:${id}`
const ehObrigatorio = ({ aviso }: Aviso): boolean => !!avisosPorId.get(aviso)?.obrigatorio

const peloAplicativo: Envio = async (meios, ambiente, { conteudo: { titulo, texto } }, ficha) => {
  const contas = await meios.banco.buscar(`orgs/${ambiente}/usuarios`, {
    filtros: [['funcionarioId', '==', ficha.id]],
  })
  // An account without the `ativo` field is left out too.
  const uids = contas.filter(({ ativo }) => ativo === true).map(({ id }) => id)
  if (!uids.length) return semCanal('não tem acesso ao aplicativo')
  const saidos = await avisarNosTelefones(meios, ambiente, uids, { titulo, texto, tela: 'campo' })
  return saidos ? { houve: 'saiu' } : semCanal('nenhum telefone dela aceita avisos')
}

const peloWhatsApp: Envio = async (meios, ambiente, aviso, ficha) => {
  // `origem` names this notice; the trigger on `wa_fila` looks for the same collection and id to
  // bring the result back.
  const desfecho = await mandarPorWhatsApp(meios, {
    ambiente,
    aviso: aviso.aviso,
    chave: chaveDo(aviso),
    para: { nome: ficha.nome, telefone: celularDaFicha(ficha) },
    valores: aviso.conteudo.valores ?? [],
    origem: { colecao: COLECAO_DOS_AVISOS, id: aviso.id },
  })
  return desfecho.ok ? { houve: 'em-voo', forma: 'modelo' } : semCanal(desfecho.motivo)
}

/** Só leva avisos a uma pessoa quando um administrador o escolheu, em "Canais de envio". */
const peloEscritorio: Envio = async ({ banco }, ambiente, aviso, ficha) => {
  const canais = await banco.ler(`orgs/${ambiente}/config/${DOCUMENTO_DOS_CANAIS}`)
  // Checks run from the number to the person: allowed to carry notices, connected, a usable
  // mobile, no request to leave. Nothing is written until all pass.
  if (!numeroLeva(canais, 'qr', 'transacional')) return semCanal('este número não leva avisos a uma pessoa')
  const conector = await banco.ler(lugarDe(ambiente, 'wa_qr_estado'))
  // A missing pulse counts as time zero and so as dead. A connector in `ensaio` needs no pulse,
  // but must still be 'conectado'.
  const vivo = !!conector?.ensaio || Date.now() - (paraMs(conector?.pulsoEm) ?? 0) < limiteDoPulso
  if (conector?.estado !== 'conectado' || !vivo) return semCanal('o número do escritório não está conectado')
  const numero = celularDaFicha(ficha)
  if (!numero) return semCanal('sem um celular que sirva')
  const conversaId = chaveDaConversa(numero)
  if (await pediuParaSair(banco, ambiente, conversaId)) return semCanal('a pessoa escreveu SAIR')
  await garantirGestores(banco, ambiente)
  const mensagemId = idDaMensagemDoAviso(aviso.id)
  const { texto } = aviso.conteudo
  await banco.transacao(async t => {
    // The message id comes from the notice id, so a repeated run finds the message and queues
    // nothing more. Message and queue entry share the transaction: neither exists without the
    // other.
    if (await t.ler(lugarDe(ambiente, 'wa_qr_mensagens', mensagemId))) return
    const vinculo = { tipo: 'funcionario', id: ficha.id, nome: ficha.nome } as const
    await guardarMensagem(
      t,
      ambiente,
      { conversaId, jid: telefoneDeEnvio(numero), vinculo },
      { tipo: 'texto', direcao: 'saida', texto, autorNome: 'Aviso automático', em: agoraEmISO() },
      mensagemId,
    )
    porNaFila(t, ambiente, { tipo: 'mensagem', mensagemId, texto, nome: ficha.nome })
  })
  return { houve: 'aguardando' }
}

const porEmail: Envio = async (meios, ambiente, aviso, { id, email }) => {
  if (!email) return semCanal('não há e-mail na ficha')
  const { titulo, texto } = aviso.conteudo
  const desfecho = await enviarAviso(meios, {
    ambiente,
    aviso: aviso.aviso,
    chave: chaveDo(aviso),
    origem: { colecao: 'funcionarios', id },
    para: email,
    carta: { assunto: titulo, texto },
  })
  if (desfecho.ok) return { houve: 'saiu' }
  // A blocked letter counts as a channel that could not be used, not as a failed attempt.
  return desfecho.bloqueado ? semCanal(desfecho.motivo) : { houve: 'falhou', motivo: desfecho.motivo }
}

/**
 * The `Record` type makes a new `CanalUsado` without a sender a compile error.
 */
const ENVIOS: Record<CanalUsado, Envio> = {
  aplicativo: peloAplicativo,
  whatsapp: peloWhatsApp,
  'whatsapp-qr': peloEscritorio,
  email: porEmail,
}

const anotar = (
  { banco }: Meios,
  ambiente: string,
  id: string,
  canal: CanalUsado,
  desfecho: DesfechoNoCanal,
): Promise<Aviso | null> =>
  banco.transacao(async t => {
    // Reads again inside the transaction, because the caller's copy may be older than the last
    // attempt written. A notice that is gone gives null, which ends `seguir`.
    const aviso = await t.ler(caminhoDo(ambiente, id))
    if (!aviso) return null
    // The id lives in the path, not in the stored fields; it is put back only on the returned
    // value.
    const { id: _, ...dados } = comODesfecho(aviso, canal, desfecho, agoraEmISO())
    t.gravar(caminhoDo(ambiente, id), dados)
    return { ...dados, id }
  })

/** Procura a pessoa de canal em canal, até um deles a alcançar. Retomado a meio, segue de onde estava. */
async function seguir(meios: Meios, ambiente: string, aviso: Aviso | null, ficha: Ficha): Promise<void> {
  // The next channel depends on the recorded attempts, so the outcome must be written before the
  // next step, as the recursive call does.
  const canal = aviso && proximoCanal(aviso)
  if (!canal) return
  const desfecho = await ENVIOS[canal](meios, ambiente, aviso, ficha)
  await seguir(meios, ambiente, await anotar(meios, ambiente, aviso.id, canal, desfecho), ficha)
}

export type NovoAviso = Pick<AvisoAPessoa, 'id' | 'aviso' | 'motivo' | 'conteudo'>

/**
 * Um aviso a uma pessoa só. Com o mesmo `id`, é o mesmo aviso: não sai duas vezes. Responde por que não saiu a carta que tem sempre de
 * sair, a do que é obrigatório, para quem o puder repetir.
 */
export async function avisarPessoa(
  meios: Meios,
  ambiente: string,
  ficha: Ficha,
  novo: NovoAviso,
): Promise<string | undefined> {
  const aviso = await meios.banco.transacao(async t => {
    const caminho = caminhoDo(ambiente, novo.id)
    const anterior = await t.ler(caminho)
    // A repeated id keeps the stored content and attempts; the text in `novo` is then ignored.
    if (anterior) return anterior
    const { id, ...dados } = novo
    const criado: Omit<AvisoAPessoa, 'id'> = {
      ...dados,
      funcionarioId: ficha.id,
      pessoa: { nome: ficha.nome },
      estado: 'nova',
      plano: { descricao: descricaoDoPlano, descartes: [] },
      tentativas: [],
      criadoEm: agoraEmISO(),
    }
    t.criar(caminho, criado)
    return { ...criado, id }
  })
  // O celular da ficha muda-se sem a pessoa saber; da mudança do e-mail ela é avisada.
  const carta = ehObrigatorio(aviso) ? await porEmail(meios, ambiente, aviso, ficha) : null
  // Any earlier e-mail entry counts, whatever its outcome. Only then is the new letter's result
  // written here.
  const jaFalhara = aviso.tentativas.some(({ canal }) => canal === 'email')
  await seguir(
    meios,
    ambiente,
    carta && jaFalhara ? await anotar(meios, ambiente, aviso.id, 'email', carta) : aviso,
    ficha,
  )
  // Undefined when the letter went out, and also when the notice is not obligatory.
  return carta?.motivo
}

/**
 * Soube-se depois como acabou num canal: se não chegou, a pessoa ainda tem os outros, enquanto for da casa. O que é obrigatório, como
 * a senha do portal em que continua a ter os papéis dela, diz-se também a quem saiu.
 */
export async function retomarAviso(
  meios: Meios,
  ambiente: string,
  id: string,
  canal: CanalUsado,
  desfecho: DesfechoNoCanal,
): Promise<void> {
  const aviso = await anotar(meios, ambiente, id, canal, desfecho)
  const ficha = aviso?.funcionarioId && (await meios.banco.ler(`orgs/${ambiente}/funcionarios/${aviso.funcionarioId}`))
  // The record is read afresh, so a number changed meanwhile is the one used. The outcome is
  // already written even when nothing more is sent.
  if (ficha && (estaAtivaEm(ficha) || ehObrigatorio(aviso))) await seguir(meios, ambiente, aviso, ficha)
}
