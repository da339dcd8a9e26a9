/*
 * Turns an identified person at the event door into a check-in, a check-out or a substitution, and
 * answers with a card to show or a refusal to say. Each of the three registrations builds its
 * batch items from the same person and place, then hands them to one shared write step with a
 * callback for failures. That step waits only briefly, so a slow write yields a card marked
 * pending. When the write fails, the callback records the person among the denied and supplies the
 * words that become the refusal.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Prestador } from '@/cadastro/prestador'
import { horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import { primeiroNome } from '@/data/texto/basico'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AutorizacaoDeTroca, Escalado, Evento, LocalDeEvento } from '../tipos'
import {
  type FotoDeConferencia,
  idDaPresenca,
  idDaTroca,
  type PresencaDeEvento,
  type TrocaNaPorta,
} from '../tiposDaNoite'
import { cnvVencida } from './decisaoDaPorta'
import type { EventoDaTentativa, TentativaDaPessoa } from './filaDeTentativas'
import type { ConferenciaNaPorta } from './fotoProva'
import { negarPessoa } from './negadas'
import { type AcaoNaPorta, ESCALA_MUDOU, type MotivoDaPessoa, type ViaNaPorta } from './tentativas'

/**
 * How long the door waits for the write, 2.5 seconds, before answering with what is known so far.
 */
const ESPERA_MS = 2_500

/** Quem a porta identificou, e como. */
export interface Identificado {
  prestador: Prestador
  via: ViaNaPorta
  /** Só pelo rosto: 1 menos a distância. */
  confianca?: number
  /** Só pelo CPF. */
  prova?: { foto: string | null; conferencia: ConferenciaNaPorta }
}

export interface LugarDoRegistro {
  evento: Evento
  casa: LocalDeEvento | null
  /** O tablet; na central, a pessoa que registra. */
  dispositivoId: string
  posicao: PosicaoDoAparelho | null
  /**
   * One instant for the whole registration: the presence, the photo, the swap, the card's hour and
   * any denial use it, so a failure that arrives late still carries the moment the person passed.
   */
  agora: number
}

export interface CartaoDaPorta {
  nome: string
  tipo: string
  hora: string
  saida: boolean
  /** O servidor ainda não confirmou: está guardado neste aparelho. */
  pendente: boolean
  detalhe?: string
  zonas?: readonly string[]
  placa?: string
}

/**
 * Told apart by the presence of the `recusa` key. A refusal does not prove that nothing was
 * written: see the barred case in registrarTroca.
 */
export type Desfecho = { cartao: CartaoDaPorta; frase?: string } | { recusa: string }

export const eventoDaTentativa = ({ id, data, localId }: Evento): EventoDaTentativa => ({
  eventoId: id,
  eventoData: data,
  localId,
})

export const negadaDe = (
  { prestador: { id, nome }, via }: Identificado,
  acao: AcaoNaPorta,
  motivo: MotivoDaPessoa,
  detalhe?: string,
): TentativaDaPessoa => ({ prestadorId: id, prestadorNome: nome, motivo, acao, via, detalhe })

type Falha = Extract<MotivoDaPessoa, 'servidor_recusou' | 'erro_ao_gravar'>

/** Responde o que já se sabe; a gravação que demora segue sozinha, e recusada depois ainda se conta entre as negadas. */
async function gravar(
  itens: readonly ItemDoLote[],
  rotulo: string,
  contarFalha: (motivo: Falha, porque?: string) => string,
): Promise<{ pendente: boolean } | { recusa: string }> {
  // Filled by the catch handler below, which runs before gravarComPendencia sees the rejection. If
  // the write fails within the wait, the text is already here at the return; if it fails later,
  // the caller has gone off with `pendente: true` and only the count and the rethrown error
  // remain.
  let recusa: string | undefined
  const gravacao = gravarEmLote(itens.map(item => ({ ...item, semLog: true }))).catch((erro: unknown) => {
    const classe = classeDoErro(erro)
    // Only failed-precondition passes the server's own message along. A permission-denied counts
    // as a server refusal too, but without a reason, so the callback picks the wording.
    if (classe === 'failed-precondition') recusa = contarFalha('servidor_recusou', mensagemDeErro(erro))
    else recusa = contarFalha(classe === 'permission-denied' ? 'servidor_recusou' : 'erro_ao_gravar')
    // A que chega tarde fica no pé da tela, com estas palavras.
    throw new Error(recusa, { cause: erro })
  })
  const { sincronizado, rejeitado, pendenciaId } = await gravarComPendencia(gravacao, ESPERA_MS, rotulo)
  // Quem está na porta ouve a recusa dela.
  if (rejeitado && pendenciaId) dispensarPendencia(pendenciaId)
  return recusa === undefined ? { pendente: !sincronizado } : { recusa }
}

function fotoDaPorta(
  { prestador, prova }: Identificado,
  tipo: AcaoNaPorta,
  { evento, dispositivoId, agora }: LugarDoRegistro,
): ItemDoLote[] {
  // No CPF proof, no photo item: the empty list spreads to nothing in the batch. With proof but a
  // null picture, the record is still written, with an empty `foto` and its check result.
  if (!prova) return []
  const foto: Omit<FotoDeConferencia, 'id'> = {
    eventoId: evento.id,
    localId: evento.localId,
    tipo,
    prestadorId: prestador.id,
    prestadorNome: prestador.nome,
    cpf: prestador.cpf ?? '',
    eventoNome: evento.nome,
    localNome: evento.localNome,
    data: evento.data,
    em: paraISO(agora),
    origem: 'cpf',
    conferencia: prova.conferencia,
    foto: prova.foto ?? '',
  }
  // The fresh id gives each photo its own document, so the exit photo does not replace the entry
  // one.
  return [{ name: 'eventos_fotos', id: `${dispositivoId}__${novoId()}`, data: foto, criar: true }]
}

/**
 * Flags appear only when true. Spreading false or undefined adds no key, so the check-out update
 * never carries a false value for them.
 */
const oQueDizAFoto = ({ prova }: Identificado): Pick<PresencaDeEvento, 'fotoSuspeita' | 'cpfSemFoto'> => ({
  ...(prova?.conferencia.veredito === 'nao_confere' && { fotoSuspeita: true }),
  ...(prova && !prova.foto && { cpfSemFoto: true }),
})

/**
 * Rounds to two decimals: 0.8765 becomes 87.65, then 88, then 0.88.
 */
const duasCasas = (valor: number) => Math.round(valor * 100) / 100

function presencaNova(
  quem: Identificado,
  funcao: string,
  { evento, casa, posicao, agora }: LugarDoRegistro,
): ItemDoLote {
  const { prestador, via, confianca } = quem
  // An expired CNV only marks the presence here; it does not stop the write. Barring is decided by
  // registrarTroca before it calls this function.
  const vencida = cnvVencida(funcao, prestador, agora)
  // A diária e o pagamento são do servidor.
  const presenca: Omit<PresencaDeEvento, 'id'> = {
    eventoId: evento.id,
    localId: evento.localId,
    localNome: evento.localNome,
    data: evento.data,
    clienteId: evento.clienteId ?? casa?.clienteId ?? null,
    prestadorId: prestador.id,
    prestadorNome: prestador.nome,
    cpf: prestador.cpf ?? '',
    funcao,
    entradaEm: paraISO(agora),
    saidaEm: null,
    entradaGeo: posicao && { lat: posicao.lat, lng: posicao.lng },
    ...(confianca !== undefined && { confiancaFacial: duasCasas(confianca) }),
    foraDaEscala: false,
    ...(vencida && { cnvVencidaNoCheckin: true }),
    ...(via === 'cpf' && { checkinPorCpf: true }),
    ...oQueDizAFoto(quem),
  }
  // The id comes from event and person alone, so a repeated check-in aims at the same document
  // instead of adding a second presence.
  const id = idDaPresenca(evento.id, prestador.id)
  return { name: 'eventos_presencas', id, data: presenca, criar: true, substituir: true }
}

const cartaoDe = (quem: Identificado, tipo: string, agora: number, pendente: boolean): CartaoDaPorta => ({
  nome: quem.prestador.nome,
  tipo,
  hora: horaDoInstante(agora),
  saida: false,
  pendente,
})

/** Conta a falha entre as negadas, na hora em que a pessoa passou, e a diz. */
const naoGravou =
  (quem: Identificado, acao: AcaoNaPorta, { evento, agora }: LugarDoRegistro) =>
  (motivo: Falha, porque?: string) => {
    negarPessoa(eventoDaTentativa(evento), negadaDe(quem, acao, motivo, porque), agora)
    // A reason from the server is said as it came; without one, the sentence is built from the
    // action and the kind of failure.
    if (porque) return porque
    const registro = `${acao === 'entrada' ? 'check-in' : 'check-out'} de ${primeiroNome(quem.prestador.nome)}`
    return motivo === 'servidor_recusou'
      ? `O servidor recusou o ${registro}. Fale com o coordenador.`
      : `Não consegui registrar o ${registro}. Tente de novo, ou fale com o coordenador.`
  }

export async function registrarEntrada(
  quem: Identificado,
  escalado: Pick<Escalado, 'funcao'>,
  lugar: LugarDoRegistro,
): Promise<Desfecho> {
  const destino = await gravar(
    [presencaNova(quem, escalado.funcao, lugar), ...fotoDaPorta(quem, 'entrada', lugar)],
    `check-in de ${quem.prestador.nome}`,
    naoGravou(quem, 'entrada', lugar),
  )
  return 'recusa' in destino ? destino : { cartao: cartaoDe(quem, 'CHECK-IN', lugar.agora, destino.pendente) }
}

export async function registrarSaida(
  quem: Identificado,
  presenca: PresencaDeEvento,
  lugar: LugarDoRegistro,
): Promise<Desfecho> {
  // Carries only the exit fields, since this goes out as an update to the presence made at
  // check-in.
  const saida: Partial<PresencaDeEvento> = {
    saidaEm: paraISO(lugar.agora),
    ...(quem.via === 'cpf' && { saidaPorCpf: true }),
    ...oQueDizAFoto(quem),
  }
  const destino = await gravar(
    [
      { name: 'eventos_presencas', id: presenca.id, data: saida, atualizar: true },
      ...fotoDaPorta(quem, 'saida', lugar),
    ],
    `check-out de ${quem.prestador.nome}`,
    naoGravou(quem, 'saida', lugar),
  )
  if ('recusa' in destino) return destino
  // `saida: true` must come after the spread, because cartaoDe sets it to false.
  return { cartao: { ...cartaoDe(quem, 'CHECK-OUT', lugar.agora, destino.pendente), saida: true } }
}

/** O lugar que alguém de fora da equipe ocupa. */
export type LugarNaEquipe = { faltou: Escalado } | { vagaAberta: string }

/** Quem entra no lugar de outro, ou numa vaga aberta: a troca e a presença chegam juntas, ou nenhuma. */
export async function registrarTroca(
  quem: Identificado,
  escolha: LugarNaEquipe,
  autorizacao: AutorizacaoDeTroca,
  lugar: LugarDoRegistro & { barraCnvVencida: boolean },
): Promise<Desfecho> {
  const { evento, agora } = lugar
  const { prestador } = quem
  const faltou = 'faltou' in escolha ? escolha.faltou : null
  // The newcomer takes the role of the absent person, or the one named by the open vacancy; the
  // CNV check below uses this role.
  const funcao = 'faltou' in escolha ? escolha.faltou.funcao : escolha.vagaAberta
  const troca: Omit<TrocaNaPorta, 'id'> = {
    eventoId: evento.id,
    localId: evento.localId,
    data: evento.data,
    funcao,
    substituidoId: faltou?.prestadorId ?? null,
    substituidoNome: faltou?.nome ?? null,
    prestadorId: prestador.id,
    prestadorNome: prestador.nome,
    autorizacao,
    em: paraISO(agora),
  }
  // When barred, the batch holds the swap alone: the person joins the roster, but gets no presence
  // and no photo.
  const barrada = lugar.barraCnvVencida && cnvVencida(funcao, prestador, agora)
  const negar = (motivo: MotivoDaPessoa, detalhe: string) =>
    negarPessoa(eventoDaTentativa(evento), negadaDe(quem, 'entrada', motivo, detalhe), agora)
  const destino = await gravar(
    [
      { name: 'eventos_trocas', id: idDaTroca(troca), data: troca, criar: true, substituir: true },
      ...(barrada ? [] : [presencaNova(quem, funcao, lugar), ...fotoDaPorta(quem, 'entrada', lugar)]),
    ],
    `entrada de ${prestador.nome}`,
    (motivo, porque = motivo === 'servidor_recusou' ? ESCALA_MUDOU : 'Erro ao registrar a entrada.') => {
      // With permission-denied no reason arrives, so `porque` defaults to ESCALA_MUDOU and the
      // denial says the roster changed. A failed-precondition with another message records that
      // message, and other errors record just 'na troca/vaga aberta'. The person hears `porque` in
      // every case.
      const mudou = porque === ESCALA_MUDOU && 'a escala mudou durante a troca/vaga aberta'
      negar(motivo, mudou || (motivo === 'servidor_recusou' ? porque : 'na troca/vaga aberta'))
      return porque
    },
  )
  if ('recusa' in destino) return destino
  const nome = primeiroNome(prestador.nome)
  // Comes after the failure return, so a swap that failed is not also counted as an expired CNV.
  // The swap has gone out by now, yet the outcome is a refusal because the check-in stays barred.
  if (barrada) {
    negar('cnv_vencida', `CNV venceu em ${diaBr(prestador.cnvValidade)} · já na escala pela troca`)
    return {
      recusa: `${nome} entrou na escala, mas está com a CNV VENCIDA — o check-in continua barrado (chave em Eventos → Cargos & Mensagens).`,
    }
  }
  const entrou = faltou
    ? `${nome} entrou no lugar de ${primeiroNome(faltou.nome)}`
    : `${nome} entrou na vaga aberta de ${funcao}`
  const porQuem =
    autorizacao.metodo === 'facial' ? ` — autorizado por ${primeiroNome(autorizacao.nome)} (rosto conferido)` : ''
  return {
    cartao: cartaoDe(quem, faltou ? 'CHECK-IN (substituição)' : 'CHECK-IN (vaga aberta)', agora, destino.pendente),
    frase: `${entrou}${porQuem} — CHECK-IN JÁ REGISTRADO ✔ (entra no pagamento e na contagem).`,
  }
}
