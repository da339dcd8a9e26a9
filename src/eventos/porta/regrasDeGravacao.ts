/*
 * Decides whether a document write coming from the door is accepted: check-ins and check-outs,
 * substitutions, photos and attempts. The exported rules return true to allow and false for a
 * write without the expected shape or author, and some throw a refusal with a sentence for the
 * person at the door. Time drives much of it: the moment stated in the document is held against
 * the event, and writes that arrive late skip some checks on the present state, which the server
 * triggers settle afterwards.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, mudou, soMudou, umaVezSo } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { ehDesenho } from '@/assinaturas/pad/ehDesenho'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { chegouTarde, MAIOR_DEMORA_MS } from '@/data/offline/horaDoAparelho'
import { primeiroNome } from '@/data/texto/basico'
import { type Ator, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'
import { AUTORIZADORES, type AutorizadoresDaTroca, autorizaTrocas } from '../autorizadores'
import { abreAba, cuidaDaOperacao } from '../direitos'
import { cabeNaVaga } from '../escalar/lugarNaEquipe'
import { comAsTrocasPorVir } from '../escalar/trocaNaPorta'
import { equipeNasVagas } from '../noite/contasDaNoite'
import { fichaImpedida } from '../prestadores/fichaImpedida'
import { aconteceuEm, ehDoTabletDaCasa } from '../tabletDaPorta'
import type { Evento } from '../tipos'
import {
  idAntigoDaTroca,
  idDaPresenca,
  idDaTroca,
  type PresencaDeEvento,
  type TentativaDePorta,
  type TrocaNaPorta,
} from '../tiposDaNoite'
import { HORAS_GUARDADAS, idDaTentativa } from './filaDeTentativas'
import { portaAtende } from './noitesDaPorta'
import { ESCALA_MUDOU, ehMotivoDaPessoa, HORA_MS } from './tentativas'

const MAIOR_TENTATIVA = 3_000
const MAIOR_FOTO = 400_000
const MAIOR_TROCA = 200_000

const lido = <T>(dados: DadosCrus | null): T | null => dados as T | null
/**
 * Measures characters of the JSON text, not bytes, and covers the whole document, so the photo
 * limit also counts its other fields.
 */
const tamanho = (dados: DadosCrus) => JSON.stringify(dados).length

/** A porta é do tablet da casa; a administração a abre noutro aparelho quando ele falha. */
const estaNaPorta = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  ehDoTabletDaCasa(quem, mudanca) || (temPapel(quem, 'Admin') && atorPodeMudar(quem, mudanca))

/**
 * The two underscores close the prefix: device 't1' matches 't1__x' but not 't10__x'. A missing or
 * empty dispositivoId falls back to the uid.
 */
const temOIdDoAparelho = ({ perfil, uid }: Ator, id: string): boolean =>
  id.startsWith(`${perfil?.dispositivoId || uid}__`)

const veioTarde = (ms: number): boolean => chegouTarde(ms, Date.now())

const RELOGIO_ADIANTADO = 'O relógio deste aparelho está adiantado. Fale com o coordenador.'

function eventoDe(outro: OutroRegistro, eventoId: unknown): Evento {
  const evento = lido<Evento>(outro('eventos', eventoId))
  if (!evento) throw recusa('Este evento já não existe. Fale com o coordenador.')
  return evento
}

/** O que se faz sem rede chega depois, e a noite pode já ter sido encerrada ou adiada: vale a hora em que aconteceu. */
function recusarSeFechada(evento: Evento, ms: number): void {
  // The negated comparison matters: an end time that cannot be parsed gives NaN, the comparison
  // fails, and the event counts as closed. Something done at the very instant of closing still
  // passes.
  const jaFora = (fim: string | null | undefined) => !!fim && !(ms <= Date.parse(fim))
  recusarSe(jaFora(evento.canceladoEm) && 'Este evento foi cancelado. Fale com o coordenador.')
  recusarSe(jaFora(evento.encerradoEm) && 'Este evento já foi encerrado. Fale com o coordenador.')
  const dia = diaNoFuso(ms)
  // A late write counts for the event's own date or the day after, since a night can run past
  // midnight: for an event dated the 10th, the 10th and 11th pass without asking portaAtende.
  const foiNela = veioTarde(ms) && (dia === evento.data || dia === somarDias(evento.data, 1))
  const aberta = ms >= Date.now() - MAIOR_DEMORA_MS && (foiNela || portaAtende(evento, ms, dia))
  recusarSe(!aberta && 'O check-in deste evento não está aberto a esta hora. Fale com o coordenador.')
}

/**
 * Fields a check-in may create. Any other key, such as diariaCentavos or pagamento, makes
 * ehEntrada return false, so a new field sent by the door has to be added here too.
 */
const DA_ENTRADA: ReadonlySet<string> = new Set([
  'eventoId',
  'localId',
  'localNome',
  'data',
  'clienteId',
  'prestadorId',
  'prestadorNome',
  'cpf',
  'funcao',
  'entradaEm',
  'saidaEm',
  'entradaGeo',
  'confiancaFacial',
  'foraDaEscala',
  'cnvVencidaNoCheckin',
  'checkinPorCpf',
  'fotoSuspeita',
  'cpfSemFoto',
  'criadoEm',
  'atualizadoEm',
])

/** A ficha que ficou com a história desta, que um tablet sem rede ainda conhece pelo id de antes. */
const quemFicou = (outro: OutroRegistro, prestadorId: string): string =>
  lido<Prestador>(outro('prestadores', prestadorId))?.juntadaEm ?? prestadorId

/** Também quem a central tirou da equipe depois de ele já ter entrado, ou antes, sem que o tablet o soubesse. */
const eraDaEquipe = (evento: Evento, prestadorId: string, ms: number): boolean =>
  evento.escalados.some(e => e.prestadorId === prestadorId) ||
  !!evento.campoHistorico?.some(
    h => h.acao === 'remover' && h.prestadorId === prestadorId && (veioTarde(ms) || Date.parse(h.em) >= ms),
  )

/**
 * Accepts a new presence when its id derives from the event and the person, the place is the
 * event's, and the person was on the team or came in through a substitution. A wrong shape returns
 * false; a reason worth telling the door is thrown. saidaEm may be absent or null, but not filled
 * at creation.
 */
function ehEntrada({ id, depois }: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura): boolean {
  const { eventoId, prestadorId, entradaEm, saidaEm = null } = depois!
  const ms = aconteceuEm(entradaEm)
  if (saidaEm !== null || !Object.keys(depois!).every(campo => DA_ENTRADA.has(campo))) return false
  if (id !== idDaPresenca(String(eventoId), String(prestadorId))) return false
  if (ms === null) throw recusa(RELOGIO_ADIANTADO)
  const evento = eventoDe(outro, eventoId)
  if (evento.localId !== depois!.localId) return false
  recusarSeFechada(evento, ms)
  const nome = primeiroNome(String(depois!.prestadorNome ?? ''))
  // Only a late entry follows a merged record. If A was merged into B, the team is searched for B,
  // and a presence already stored under B refuses this one, so one person is not counted twice.
  const pessoaId = veioTarde(ms) ? quemFicou(outro, String(prestadorId)) : String(prestadorId)
  const comAQueFicou = pessoaId !== prestadorId && outro('eventos_presencas', idDaPresenca(String(eventoId), pessoaId))
  recusarSe(comAQueFicou && `${nome} já fez o check-in neste evento, com outra ficha.`)
  if (eraDaEquipe(evento, pessoaId, ms)) return true
  // Without a search function no substitution can be found, so whoever is off the team is refused.
  const trocas = procurar?.<TrocaNaPorta>('eventos_trocas', [['eventoId', '==', eventoId]]) ?? []
  const entrouPorTroca = trocas.some(troca => troca.prestadorId === prestadorId)
  recusarSe(!entrouPorTroca && `${nome} não está na equipe deste evento. Fale com o coordenador.`)
  return true
}

/**
 * Compares the stored presence with the new one. Changing the entry, or an exit already recorded,
 * is refused with the stored time in the sentence. What remains may touch only the exit fields,
 * and the exit may equal the entry but not precede it.
 */
function ehSaida(mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  const nome = primeiroNome(String(antes!.prestadorNome ?? ''))
  const jaFez = (oQue: string, em: unknown) => `${nome} já fez o ${oQue} às ${horaDoInstante(em)}, em outro aparelho.`
  recusarSe(mudou(mudanca, 'entradaEm') && jaFez('check-in', antes!.entradaEm))
  recusarSe(!!antes!.saidaEm && mudou(mudanca, 'saidaEm') && jaFez('check-out', antes!.saidaEm))
  const saida = aconteceuEm(depois!.saidaEm)
  return (
    soMudou(mudanca, ['saidaEm', 'saidaPorCpf', 'fotoSuspeita', 'cpfSemFoto', 'atualizadoEm']) &&
    umaVezSo(mudanca, ['saidaEm', 'fotoSuspeita', 'cpfSemFoto']) &&
    saida !== null &&
    saida >= Date.parse(String(antes!.entradaEm))
  )
}

/** A entrada se grava uma vez, e a saída outra; o dinheiro e o resto são do servidor. */
export function escrevePresenca(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro,
  procurar?: Procura,
): boolean {
  // Deleting a presence is refused to everyone here. Whether a previous version exists then
  // decides between exit and entry.
  if (!mudanca.depois) return false
  const fazCheckin = temPapel(quem, ...OPERACAO) && abreAba(quem, 'eventos-checkin') && atorPodeMudar(quem, mudanca)
  if (!ehDoTabletDaCasa(quem, mudanca) && !fazCheckin) return false
  return mudanca.antes ? ehSaida(mudanca) : ehEntrada(mudanca, outro, procurar)
}

/**
 * A signature needs a drawing and an autorizadorId of exactly null, so undefined fails; a facial
 * authorization needs an identified person other than the one coming in. Either way the name
 * cannot be blank.
 */
function estaAutorizada({ autorizacao, prestadorId }: TrocaNaPorta): boolean {
  const { metodo, nome, rubricaDataUrl, autorizadorId } = autorizacao ?? {}
  if (!nome?.trim()) return false
  if (metodo === 'rubrica') return autorizadorId === null && ehDesenho(rubricaDataUrl)
  return metodo === 'facial' && !!autorizadorId && autorizadorId !== prestadorId
}

/**
 * With no id, as in a signature, there is nobody to look up and the answer is yes; estaAutorizada
 * has already demanded the drawing.
 */
const podeAutorizar = ({ autorizacao: { autorizadorId: id } }: TrocaNaPorta, outro: OutroRegistro): boolean =>
  !id ||
  autorizaTrocas(
    id,
    lido<Prestador>(outro('prestadores', id)),
    lido<AutorizadoresDaTroca>(outro('eventos_autorizadores_troca', AUTORIZADORES)),
  )

/**
 * Quem entra ocupa um lugar que está livre na equipe guardada. A que chega tarde já aconteceu: o que mudou desde então, o servidor
 * escreve na presença.
 */
export function escreveTroca(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura) {
  if (!ehCriacao(mudanca) || !estaNaPorta(quem, mudanca) || tamanho(mudanca.depois!) > MAIOR_TROCA) return false
  const troca = { ...mudanca.depois, id: mudanca.id } as unknown as TrocaNaPorta
  const { eventoId, localId, prestadorId, substituidoId, funcao, em } = troca
  // The id must match one of the two formats computed from the substitution itself, so it cannot
  // be picked freely.
  if (![idDaTroca(troca), idAntigoDaTroca(troca)].includes(mudanca.id)) return false
  if (prestadorId === substituidoId || !estaAutorizada(troca)) return false
  const ms = aconteceuEm(em)
  if (ms === null) throw recusa(RELOGIO_ADIANTADO)
  const evento = eventoDe(outro, eventoId)
  if (evento.localId !== localId) return false
  recusarSeFechada(evento, ms)
  // Closing the team list blocks only substitutions made at or after that moment; one made earlier
  // and delivered later gets past this check.
  const escalaFechada = !!evento.escalaFechadaEm && Date.parse(evento.escalaFechadaEm) <= ms
  recusarSe(escalaFechada && 'A escala deste evento foi fechada pela coordenação. Fale com o coordenador.')
  const pessoa = lido<Prestador>(outro('prestadores', prestadorId))
  const impedida = fichaImpedida(pessoa, troca.prestadorNome)
  recusarSe(!pessoa && impedida?.frase)
  const nome = primeiroNome(troca.prestadorNome)
  // A late substitution is refused from here on only if the person already has a presence.
  // Authorizer and free seat are weighed by the trigger on eventos_trocas, since a refusal would
  // not undo what already happened.
  if (veioTarde(ms)) {
    const jaEntrou = outro('eventos_presencas', idDaPresenca(eventoId, prestadorId), 'antes')
    recusarSe(jaEntrou && `${nome} já fez o check-in neste evento.`)
    return true
  }
  recusarSe(impedida?.motivo === 'cadastro_bloqueado' && impedida.frase)
  recusarSe(!podeAutorizar(troca, outro) && `${primeiroNome(troca.autorizacao.nome)} não autoriza substituições.`)

  // As que o servidor ainda não pôs na equipe também já ocupam o lugar delas.
  const outras = procurar?.<TrocaNaPorta>('eventos_trocas', [['eventoId', '==', eventoId]]) ?? []
  // The event's other substitutions are applied first, leaving this one out so that it does not
  // take its own seat.
  const antes = comAsTrocasPorVir(
    evento,
    outras.filter(({ id }) => id !== troca.id),
  )
  const naEquipe = equipeNasVagas({ escalados: [...antes] })
  // Replacing someone needs that person still on the team in the same function and without a
  // presence; with no substituidoId, the function must have an open vacancy.
  const temLugar = substituidoId
    ? naEquipe.some(e => e.prestadorId === substituidoId && e.funcao === funcao) &&
      !outro('eventos_presencas', idDaPresenca(eventoId, substituidoId))
    : cabeNaVaga(evento.vagas, [...antes], funcao).pode
  recusarSe((naEquipe.some(e => e.prestadorId === prestadorId) || !temLugar) && ESCALA_MUDOU)
  return true
}

/** Uma foto é prova: ninguém a troca, e só se apaga a que foi tirada por engano. */
export const escreveFoto = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  mudanca.depois === null
    ? cuidaDaOperacao(quem, 'excluir')
    : ehCriacao(mudanca) &&
      estaNaPorta(quem, mudanca) &&
      temOIdDoAparelho(quem, mudanca.id) &&
      /^(data:image\/jpeg;base64,[A-Za-z0-9+/=]+)?$/.test(String(mudanca.depois.foto)) &&
      tamanho(mudanca.depois) <= MAIOR_FOTO

/** A entrada e a saída de quem passou, e as de quem a central corrigiu e passou outra vez. */
const FOTOS_DE_CADA_UM = 4

/** Do tablet que a central desligou só chegam as fotos de quem entrou: um que se levou não enche o banco. */
export function escreveFotoDoDesligado(
  quem: Ator,
  mudanca: MudancaDeDocumento,
  _outro: OutroRegistro,
  procurar?: Procura,
): boolean {
  if (!procurar || !escreveFoto(quem, mudanca)) return false
  const { eventoId, localId, prestadorId } = mudanca.depois!
  const daPessoa: Filtro[] = [
    ['eventoId', '==', eventoId],
    ['prestadorId', '==', prestadorId],
  ]
  // The presence must belong to the same place as the photo, not just to the same event and
  // person.
  const entrou = procurar<PresencaDeEvento>('eventos_presencas', daPessoa).some(p => p.localId === localId)
  return entrou && procurar('eventos_fotos', daPessoa).length <= FOTOS_DE_CADA_UM
}

/** Cada tablet soma as suas, e um que invente horas não enche o banco. */
export function escreveTentativa(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { id, depois } = mudanca
  if (!depois || !ehDoTabletDaCasa(quem, mudanca) || !temOIdDoAparelho(quem, id)) return false
  const tentativa = depois as unknown as TentativaDePorta
  // Age in hours. With the clock at hour 1000.5, an index of 1001 gives -0.5 and passes, while
  // 1002 gives -1.5 and is refused; the oldest accepted is HORAS_GUARDADAS plus one hour.
  const idade = Date.now() / HORA_MS - tentativa.horaIndice
  // An attempt of type pessoa needs a reason that ehMotivoDaPessoa knows; type aparelho needs
  // none. The id is rebuilt from the device and the content, so one that disagrees with its own
  // data is refused.
  return (
    (tentativa.tipo === 'aparelho' || (tentativa.tipo === 'pessoa' && ehMotivoDaPessoa(tentativa.motivo))) &&
    id === idDaTentativa(quem.perfil!.dispositivoId!, tentativa as never) &&
    idade > -1 &&
    idade <= HORAS_GUARDADAS + 1 &&
    tamanho(depois) <= MAIOR_TENTATIVA
  )
}
