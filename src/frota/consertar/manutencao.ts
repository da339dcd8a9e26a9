/*
 * Holds the rules of a maintenance record through its life, as functions that return values and
 * write nothing themselves. A record starts as a driver's notice or as one the fleet opens; it may
 * then go to the workshop, be finished or be cancelled, and builders return the fields for each
 * step. Validators return messages separately, and builders do not call them, so a caller must
 * validate first. Stored data passes through normalizarManutencao before the summaries use it, and
 * 'aberta' is the status that holds a car.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { aparado, compararTexto, emLista } from '@/data/texto/basico'
import type { Conserto } from '../regras/estadoConhecido'
import { IDS_DAS_PARTES, PARTES_DO_VEICULO, TIPOS_DE_AVARIA, type TipoDeAvaria } from '../regras/partesDoVeiculo'
import { comCasas, comMilhares, numero, osConhecidos, texto, umDe } from '../regras/valores'
import {
  type AvariaComparada,
  mensagemDoSaltoDeKm,
  rotuloDoTipoDeVistoria,
  saltoDeKm,
  ultimaLeituraDoVeiculo,
} from '../regras/vistoria'
import type { ManutencaoFrota, PessoaDaFrota, ServicoProgramado, Veiculo, Vistoria } from '../tipos'

/**
 * The keys are stored in records and the labels are shown. A record also keeps its label in
 * categoriaNome, so changing one here does not rename records that already carry it.
 */
export const CATEGORIAS_DA_MANUTENCAO = {
  motor: 'Motor',
  oleo: 'Óleo e filtros',
  freios: 'Freios',
  pneus: 'Pneus e rodas',
  suspensao: 'Suspensão e direção',
  eletrica: 'Elétrica e bateria',
  luzes: 'Luzes',
  vidros: 'Vidros e retrovisores',
  lataria: 'Lataria e pintura',
  revisao: 'Revisão programada',
  outro: 'Outro',
} as const
export type CategoriaDaManutencao = keyof typeof CATEGORIAS_DA_MANUTENCAO

/**
 * Object.hasOwn keeps inherited names such as 'toString' from matching. An unknown id is returned
 * as its own label.
 */
const nomeDaCategoria = (id: string): string =>
  Object.hasOwn(CATEGORIAS_DA_MANUTENCAO, id) ? CATEGORIAS_DA_MANUTENCAO[id as CategoriaDaManutencao] : id

/**
 * Applied both when building a notice and when reading one, so a record comes back with the photos
 * it was written with.
 */
export const MAXIMO_DE_FOTOS_DO_AVISO = 6

export function normalizarManutencao(dados: unknown, id: string): ManutencaoFrota {
  const m = comoMapa(dados)
  // A missing category becomes 'outro', which also supplies the label when none is stored.
  const categoria = texto(m.categoria, 20) || 'outro'
  // Accepts data of unknown shape and returns every field filled. An unrecognised status becomes
  // 'aviso', which does not hold the car. For podeRodar, null is kept apart from false: it means
  // nobody answered. Photos that are not text, or have 400 characters or more, are dropped before
  // the first six are taken, so they use up no place.
  return {
    id,
    veiculoId: texto(m.veiculoId, 128),
    placa: texto(m.placa, 12),
    status: umDe(m.status, ['aberta', 'concluida', 'cancelada'], 'aviso'),
    origem: umDe(m.origem, ['frota'], 'aviso'),
    categoria,
    categoriaNome: texto(m.categoriaNome, 60) || nomeDaCategoria(categoria),
    descricao: texto(m.descricao, 1000),
    podeRodar: typeof m.podeRodar === 'boolean' ? m.podeRodar : null,
    fotos: comoLista(m.fotos)
      .filter((foto): foto is string => typeof foto === 'string' && foto.length < 400)
      .slice(0, MAXIMO_DE_FOTOS_DO_AVISO),
    km: numero(m.km),
    abertaEm: texto(m.abertaEm, 40),
    criadoPorUid: texto(m.criadoPorUid, 128),
    criadoPorNome: texto(m.criadoPorNome, 120),
    preventiva: m.preventiva === true,
    oficina: texto(m.oficina, 120),
    servico: texto(m.servico, 1000),
    custoCentavos: numero(m.custoCentavos),
    kmSaida: numero(m.kmSaida),
    enviadaEm: texto(m.enviadaEm, 40),
    enviadaPorNome: texto(m.enviadaPorNome, 120),
    concluidaEm: texto(m.concluidaEm, 40),
    concluidaPorUid: texto(m.concluidaPorUid, 128),
    concluidaPorNome: texto(m.concluidaPorNome, 120),
    motivoCancelamento: texto(m.motivoCancelamento, 500),
    partes: osConhecidos(m.partes, IDS_DAS_PARTES),
  }
}

/**
 * Negative, NaN and infinite readings become null; the others are rounded, so 49,999.6 is stored
 * as 50,000.
 */
const kmParaGravar = (km: number | null): number | null =>
  km !== null && Number.isFinite(km) && km >= 0 ? Math.round(km) : null

// O aviso de quem dirige

export interface AvisoDeDefeito {
  veiculoId: string
  placa: string
  categoria: CategoriaDaManutencao | ''
  descricao: string
  /**
   * Null until the driver answers. It must not start as true or false, because the answer decides
   * whether the car is held.
   */
  podeRodar: boolean | null
  fotos: string[]
  km: number | null
}

export const avisoEmBranco = ({ id, placa }: Pick<Veiculo, 'id' | 'placa'>): AvisoDeDefeito => ({
  veiculoId: id,
  placa,
  categoria: '',
  descricao: '',
  podeRodar: null,
  fotos: [],
  km: null,
})

/**
 * Each key holds a message, or false when the field is fine. The description is trimmed before
 * counting, so '  ab ' has two characters and fails.
 */
export const errosDoAvisoDeDefeito = ({ veiculoId, categoria, descricao, podeRodar }: AvisoDeDefeito) => ({
  veiculoId: !veiculoId && 'Escolha o carro.',
  categoria: !categoria && 'Diga onde é o defeito.',
  descricao: descricao.trim().length < 3 && 'Escreva o que está acontecendo com o carro.',
  podeRodar: podeRodar === null && 'Diga se o carro pode rodar assim.',
})

/** Dizer que o carro não pode rodar já o segura: ninguém o retira até a baixa. */
export const montarAvisoDeDefeito = (
  { veiculoId, placa, categoria, descricao, podeRodar, fotos, km }: AvisoDeDefeito,
  autor: PessoaDaFrota,
  agoraISO: string,
) => ({
  veiculoId,
  placa: placa.slice(0, 12),
  status: podeRodar === false ? ('aberta' as const) : ('aviso' as const),
  origem: 'aviso' as const,
  categoria,
  categoriaNome: nomeDaCategoria(categoria),
  descricao: aparado(descricao, 1000),
  podeRodar: podeRodar === true,
  fotos: fotos.slice(0, MAXIMO_DE_FOTOS_DO_AVISO),
  km: kmParaGravar(km),
  abertaEm: agoraISO,
  criadoPorUid: autor.uid,
  criadoPorNome: autor.nome.slice(0, 120),
})

export const avariaEscrita = ({ parte, avarias }: Pick<AvariaComparada, 'parte' | 'avarias'>): string => {
  // Each avaria must be a key of TIPOS_DE_AVARIA, since toLowerCase is called directly on the
  // label found. With no types, just the name of the part is written, without parentheses.
  const tipos = avarias.map(avaria => TIPOS_DE_AVARIA[avaria as TipoDeAvaria].toLowerCase())
  return [PARTES_DO_VEICULO[parte].nome, tipos.length > 0 && `(${emLista(tipos)})`].filter(Boolean).join(' ')
}

export function avisoDaAvariaNova(
  { veiculoId, placa, km, tipo, em, motoristaNome }: Vistoria,
  novas: readonly AvariaComparada[],
  podeRodar: boolean,
): AvisoDeDefeito {
  // The number follows the count of parts, not of damage types: one part with two types is still
  // 'Avaria nova'.
  const quantas = novas.length === 1 ? 'Avaria nova' : 'Avarias novas'
  const quem = motoristaNome && ` (${motoristaNome})`
  // No photos are copied, because the text points to those of the inspection. The cut at 1,000
  // characters applies to the finished sentence, so with a very long list of parts the ending is
  // what gets lost.
  return {
    veiculoId,
    placa,
    categoria: 'lataria',
    descricao:
      `${quantas} em ${emLista(novas.map(avariaEscrita))}. Vista na ${rotuloDoTipoDeVistoria[tipo].toLowerCase()} de ${dataHoraBr(em)}${quem} — as fotos estão no termo dessa vistoria.`.slice(
        0,
        1000,
      ),
    podeRodar,
    fotos: [],
    km,
  }
}

// A manutenção que a frota abre

export interface ConclusaoDaManutencao {
  servico: string
  /**
   * Null means the cost is not known and 0 means it cost nothing; the summary counts only null in
   * semCusto.
   */
  custoCentavos: number | null
  kmSaida: number | null
  oficina: string
}

export interface FormularioDeManutencao extends ConclusaoDaManutencao {
  veiculoId: string
  placa: string
  categoria: CategoriaDaManutencao | ''
  descricao: string
  km: number | null
  /** Quando o carro entrou; vazia, é agora. */
  em: string
  preventiva: boolean
  /**
   * When true, the record is created already finished, and the completion fields are validated
   * together with the entry.
   */
  jaConcluida: boolean
}

/** O que ainda se corrige depois da baixa: a conta da oficina costuma chegar depois do carro. */
export const oQueSePagou = ({ servico, custoCentavos, oficina }: Omit<ConclusaoDaManutencao, 'kmSaida'>) => ({
  servico: aparado(servico, 1000),
  oficina: aparado(oficina, 120),
  custoCentavos: Number.isInteger(custoCentavos) && custoCentavos! >= 0 ? custoCentavos : null,
})

/**
 * Serves both as the change applied to an existing record and as the part montarManutencao adds to
 * a finished one. Invalid numbers become null without any error, so validarConclusaoDaManutencao
 * has to run before it if the user is to be told.
 */
export const conclusaoDaManutencao = (
  conclusao: ConclusaoDaManutencao,
  { uid, nome }: PessoaDaFrota,
  agoraISO: string,
) => ({
  status: 'concluida' as const,
  ...oQueSePagou(conclusao),
  kmSaida: kmParaGravar(conclusao.kmSaida),
  concluidaEm: agoraISO,
  concluidaPorUid: uid,
  concluidaPorNome: nome.slice(0, 120),
})

export function montarManutencao(form: FormularioDeManutencao, autor: PessoaDaFrota, agoraISO: string) {
  // An empty em falls to the current time. The same value serves as the completion time when the
  // job is already done, so such a record counts 0 days stopped.
  const entradaEm = form.em || agoraISO
  // The completion is spread last so that its 'concluida' replaces 'aberta'; when jaConcluida is
  // false, the spread adds nothing.
  return {
    veiculoId: form.veiculoId,
    placa: form.placa.slice(0, 12),
    status: 'aberta' as const,
    origem: 'frota' as const,
    categoria: form.categoria,
    categoriaNome: nomeDaCategoria(form.categoria),
    descricao: aparado(form.descricao, 1000),
    podeRodar: null,
    fotos: [],
    km: kmParaGravar(form.km),
    abertaEm: entradaEm,
    criadoPorUid: autor.uid,
    criadoPorNome: autor.nome.slice(0, 120),
    preventiva: form.preventiva,
    oficina: aparado(form.oficina, 120),
    ...(form.jaConcluida && conclusaoDaManutencao(form, autor, entradaEm)),
  }
}

/**
 * Turns a notice into an open maintenance, which holds the car. The driver's podeRodar stays as it
 * was, and enviadaEm becomes the start of the stopped time in place of abertaEm.
 */
export const idaParaAOficina = (oficina: string, { nome }: PessoaDaFrota, agoraISO: string) => ({
  status: 'aberta' as const,
  oficina: aparado(oficina, 120),
  enviadaEm: agoraISO,
  enviadaPorNome: nome.slice(0, 120),
})

/**
 * Returns an empty text when the reason is acceptable. Outer spaces do not count towards the five
 * characters.
 */
export const erroDoCancelamento = (motivo: string): string =>
  motivo.trim().length < 5 ? 'Diga por que o aviso não procede.' : ''

/**
 * A cancelled record holds no car and enters none of the counts of the summary.
 */
export const cancelamentoDoAviso = (motivo: string) => ({
  status: 'cancelada' as const,
  motivoCancelamento: aparado(motivo, 500),
})

interface EntradaNaOficina {
  km: number | null
  entradaEm: string
  /**
   * Without it there is no period to measure, so just the comparison with the entry reading is
   * made.
   */
  agoraIso?: string
}

function pendenciaDoKmDaSaida(kmSaida: number | null, { km, entradaEm, agoraIso }: EntradaNaOficina): string {
  // A missing reading on either side is no error, as there is nothing to compare. A lower exit
  // reading is reported before the jump is calculated, and an equal one passes that test.
  if (kmSaida === null || km === null) return ''
  if (kmSaida < km) return `O km da saída (${comMilhares(kmSaida)}) está menor que o da entrada (${comMilhares(km)}).`
  if (!agoraIso) return ''
  // The allowed distance is counted from the entry reading and its moment up to now.
  const { salto, rodados, limite, sugestao } = saltoDeKm(kmSaida, { km, em: entradaEm }, agoraIso)
  if (!salto) return ''
  const palpite = sugestao === null ? '' : ` Será ${comMilhares(sugestao)} km (um algarismo a mais)?`
  return `O km da saída (${comMilhares(kmSaida)}) está ${comMilhares(rodados)} km acima do da entrada (${comMilhares(km)}) — mais que o limite de ${comMilhares(limite)} km para o tempo na oficina.${palpite} Confira o painel.`
}

const errosDaConclusao = (
  { servico, custoCentavos, kmSaida }: Pick<ConclusaoDaManutencao, 'servico' | 'custoCentavos' | 'kmSaida'>,
  entrada: EntradaNaOficina,
) => ({
  servico: servico.trim().length < 3 && 'Escreva o que foi feito no carro.',
  custoCentavos:
    custoCentavos !== null && !(Number.isInteger(custoCentavos) && custoCentavos >= 0) && 'O valor está errado.',
  kmSaida: pendenciaDoKmDaSaida(kmSaida, entrada),
})

/**
 * Drops false and empty texts, leaving the messages in the order the properties were declared.
 */
const frases = (erros: object): string[] => Object.values(erros).filter(Boolean)

export const validarConclusaoDaManutencao = (
  conclusao: Pick<ConclusaoDaManutencao, 'servico' | 'custoCentavos' | 'kmSaida'>,
  kmDaEntrada: number | null,
  momentos: Omit<EntradaNaOficina, 'km'>,
): string[] => frases(errosDaConclusao(conclusao, { km: kmDaEntrada, ...momentos }))

interface ConferenciaDaManutencao {
  veiculo: Pick<Veiculo, 'kmAtual' | 'kmAtualEm' | 'liberacaoKm'> | null
  agoraIso?: string
}

function saltoNaEntrada({ km, em }: FormularioDeManutencao, { veiculo, agoraIso }: ConferenciaDaManutencao): string {
  // A car with liberacaoKm set skips the check, as does a form without a reading, a car or a
  // current time.
  if (km === null || !veiculo || !agoraIso || veiculo.liberacaoKm) return ''
  const ultima = ultimaLeituraDoVeiculo(veiculo)
  // A given entry time is used instead of now, so a record entered late is judged by when the car
  // came in.
  const salto = saltoDeKm(km, ultima, em || agoraIso)
  return salto.salto ? mensagemDoSaltoDeKm(km, salto, ultima) : ''
}

export function errosDaManutencao(form: FormularioDeManutencao, conferencia: ConferenciaDaManutencao) {
  const { veiculoId, categoria, descricao, jaConcluida, km, em } = form
  const { agoraIso } = conferencia
  // The description is required only for 'outro', since the other categories already say what the
  // job is. Completion errors are added just for a finished job, and compare the exit with the km
  // of this same form.
  return {
    km: saltoNaEntrada(form, conferencia),
    veiculoId: !veiculoId && 'Escolha o carro.',
    categoria: !categoria && 'Escolha o tipo de manutenção.',
    descricao: categoria === 'outro' && descricao.trim().length < 3 && 'Escreva o que é a manutenção.',
    ...(jaConcluida && errosDaConclusao(form, { km, entradaEm: em || agoraIso || '', agoraIso })),
  }
}

// O que se consertou

export const consertosFeitos = (manutencoes: readonly ManutencaoFrota[]): Conserto[] =>
  manutencoes.flatMap(({ status, concluidaEm: em, partes }) =>
    status === 'concluida' && em && partes.length ? { em, partes } : [],
  )

/**
 * O que muda nos serviços programados do carro: feito na oficina, já não passa por vencido. Um defeito no mesmo lugar não é o
 * serviço, e o que se lança tarde não é o último.
 */
export function servicoFeito(
  { status, preventiva, categoria, concluidaEm, kmSaida, km }: ManutencaoFrota,
  { documentacao: { programados }, kmAtual }: Pick<Veiculo, 'documentacao' | 'kmAtual'>,
): Record<string, unknown> | null {
  // A repair in the same category does not count: 'pneus' needs preventiva, while 'revisao' counts
  // on its own.
  const foi = status === 'concluida' && (preventiva || categoria === 'revisao')
  if (!foi || !Object.hasOwn(programados, categoria)) return null
  const ultimo = programados[categoria as ServicoProgramado]!
  const ultimoEm = diaNoFuso(concluidaEm)
  // The exit reading comes first, then the entry, then the car's current one. A current reading of
  // 0 is taken as unknown.
  const ultimoKm = kmSaida ?? km ?? (kmAtual || null)
  // When a last date is stored, the same day or an earlier one is late and changes nothing.
  // Without it the readings decide: 49,000 against 50,000 is late, while equal readings are not.
  const tarde = ultimo.ultimoEm ? ultimoEm <= ultimo.ultimoEm : (ultimoKm ?? 0) < (ultimo.ultimoKm ?? 0)
  if (!ultimoEm || tarde) return null
  // One dotted path per changed field, such as programados.oleo.ultimoEm, instead of the whole
  // programados object.
  return { [`programados.${categoria}.ultimoEm`]: ultimoEm, [`programados.${categoria}.ultimoKm`]: ultimoKm }
}

// O resumo

const paradoDesde = ({ enviadaEm, abertaEm }: ManutencaoFrota): string => enviadaEm || abertaEm || ''

/** O aviso de quem podia rodar não segurou o carro, se ninguém o mandou para a oficina. */
const parouOCarro = ({ status, podeRodar, enviadaEm }: ManutencaoFrota): boolean =>
  status === 'aberta' || (status === 'concluida' && (podeRodar !== true || !!enviadaEm))

/** `todas` as do momento, de qualquer carro. */
export function feitoDaBaixa({ id, veiculoId }: ManutencaoFrota, todas: readonly ManutencaoFrota[]): string {
  // The record itself is skipped because the list may still show it as open. Notices do not count,
  // since only 'aberta' blocks.
  const outra = todas.some(m => m.veiculoId === veiculoId && m.id !== id && m.status === 'aberta')
  return outra
    ? 'Baixa dada — o carro continua bloqueado: tem outra manutenção aberta.'
    : 'Baixa dada — o carro está liberado.'
}

/** O que o carro guarda delas: é por aqui que se sabe se ele pode sair. */
export function resumoNoCarro(
  abertas: readonly ManutencaoFrota[],
  avisos: readonly ManutencaoFrota[],
): Veiculo['manutencao'] {
  // Sorts a copy by the time each car stopped, oldest first, comparing the ISO texts directly. The
  // input list keeps its order.
  const [primeira] = abertas.toSorted((a, b) => (paradoDesde(a) < paradoDesde(b) ? -1 : 1))
  // An open maintenance gives the reason ahead of any notice. With only notices the first received
  // is used and desde stays empty; with neither, motivo is empty too.
  const falada = primeira ?? avisos[0]
  return {
    abertas: abertas.length,
    avisos: avisos.length,
    desde: primeira ? paradoDesde(primeira) : '',
    motivo: (falada?.descricao || falada?.categoriaNome || '').slice(0, 200),
  }
}

/** As que seguravam o carro àquela hora, já com a baixa dada ou não. */
export const paradasEm = (manutencoes: readonly ManutencaoFrota[], quando: string): ManutencaoFrota[] =>
  manutencoes.filter(manutencao => {
    const { status, concluidaEm } = manutencao
    const ms = paraMs(quando) ?? 0
    // An open record has no end. For a finished one the end is excluded, so at the exact moment of
    // the baixa the car no longer counts as held.
    const ate = status === 'concluida' ? (paraMs(concluidaEm) ?? 0) : Number.POSITIVE_INFINITY
    return parouOCarro(manutencao) && (paraMs(paradoDesde(manutencao)) ?? 0) <= ms && ms < ate
  })

const MS_POR_DIA = 86_400_000

/** Do dia em que parou até a baixa, ou até hoje; nulo no que não parou o carro. */
export function diasParado(manutencao: ManutencaoFrota, hoje: string): number | null {
  const de = paraMs(paradoDesde(manutencao))
  // A finished record ends at its completion, whatever hoje is; an open one runs up to hoje.
  const ate = paraMs(manutencao.status === 'concluida' ? manutencao.concluidaEm : hoje)
  if (!parouOCarro(manutencao) || de === null || ate === null) return null
  // An end before the start gives 0 instead of a negative. 36 hours gives 1.5 days.
  return comCasas(Math.max(0, ate - de) / MS_POR_DIA, 1)
}

export interface ResumoDasManutencoes {
  /**
   * Finished plus open; notices are counted apart and cancelled ones not at all.
   */
  total: number
  concluidas: number
  abertas: number
  avisos: number
  preventivas: number
  /**
   * Adds finished records only, so a cost on an open one is left out until its baixa.
   */
  custoCentavos: number
  semCusto: number
  diasParado: number
  porCategoria: { id: string; nome: string; quantas: number }[]
  ultimaConcluida: ManutencaoFrota | null
}

export function resumoDasManutencoes(todas: readonly ManutencaoFrota[], hoje: string): ResumoDasManutencoes {
  const com = (status: ManutencaoFrota['status']) => todas.filter(manutencao => manutencao.status === status)
  const concluidas = com('concluida')
  const abertas = com('aberta')
  const feitas = [...concluidas, ...abertas]
  // Grouped by id, so records with different stored labels still count together; the label of the
  // last one visited is kept.
  const categorias = new Map<string, ResumoDasManutencoes['porCategoria'][number]>()
  for (const { categoria: id, categoriaNome: nome } of feitas)
    categorias.set(id, { id, nome, quantas: (categorias.get(id)?.quantas ?? 0) + 1 })
  // Each record's days are rounded to one decimal before being added, and the sum is rounded
  // again. In ultimaConcluida an unreadable date counts as 0 and goes first, so it is chosen only
  // if no finished record has a later one; with none finished the result is null.
  return {
    total: feitas.length,
    concluidas: concluidas.length,
    abertas: abertas.length,
    avisos: com('aviso').length,
    preventivas: feitas.filter(({ preventiva }) => preventiva).length,
    custoCentavos: somaDe(concluidas, ({ custoCentavos }) => custoCentavos ?? 0),
    semCusto: concluidas.filter(({ custoCentavos }) => custoCentavos === null).length,
    diasParado: comCasas(
      somaDe(feitas, manutencao => diasParado(manutencao, hoje) ?? 0),
      1,
    ),
    porCategoria: [...categorias.values()].sort((a, b) => b.quantas - a.quantas || compararTexto(a.nome, b.nome)),
    ultimaConcluida:
      concluidas.toSorted((a, b) => (paraMs(a.concluidaEm) ?? 0) - (paraMs(b.concluidaEm) ?? 0)).at(-1) ?? null,
  }
}
