/*
 * Turns stored vehicle inspections into typed records, prepares and completes the inspection form,
 * and works out what still prevents saving it. Stored data enters as unknown and passes through
 * small readers that bound or drop what they do not recognise; lerVistoria joins them into one
 * record. The form takes another path: it starts blank or from a model, may have its gaps filled
 * with defaults, and is then turned into a list of pending messages, each tied to a field. One
 * part-by-part comparison serves both the report against the previous inspection and the demand
 * for photos of new damage. The functions return new values and keep no state between calls.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { paraISO, paraMs } from '@/data/calendario/fuso'
import { posicaoValida } from '@/data/mapa/posicao'
import { emLista } from '@/data/texto/basico'
import type {
  EntregaDoVeiculo,
  FinalidadeDoUso,
  FormularioDeVistoria,
  LeituraDoPainel,
  Limpeza,
  ModeloDeVistoria,
  ParteDaVistoria,
  PerguntaDaVistoria,
  Ponto,
  PontoNoCarro,
  RespostaDaVistoria,
  TipoDeFinalidade,
  TipoDeVistoria,
  Veiculo,
  Vistoria,
  VistoriaAnterior,
} from '../tipos'
import { dizComQuemEstava } from './frota'
import {
  IDS_DAS_PARTES,
  IDS_DOS_ITENS,
  ITENS_DO_VEICULO,
  ITENS_PADRAO,
  type ItemDoVeiculo,
  PARTES_DO_VEICULO,
  type ParteDoVeiculo,
  type ParteId,
} from './partesDoVeiculo'
import {
  comMilhares,
  inteiroEntre,
  lerFichaDita,
  numero,
  numeroEntre,
  osConhecidos,
  texto,
  textos,
  umDe,
} from './valores'
import { KM_MAXIMO, lerLiberacaoDeKm, MAXIMO_DO_MOTIVO, normalizarPlaca } from './veiculo'

const MS_POR_DIA = 86_400_000

export const rotuloDoTipoDeVistoria: Readonly<Record<TipoDeVistoria, string>> = {
  Retirada: 'Retirada',
  Devolução: 'Devolução',
  Mensal: 'Vistoria mensal',
}

// O km digitado

const KM_POR_DIA = 1000
/**
 * Caps the period used for the limit, so no gap between readings allows more than 30 × 1000 =
 * 30,000 km. It is also the period assumed when either date cannot be read, which makes an
 * unreadable date give the most tolerant limit, not a refusal.
 */
const MAXIMO_DE_DIAS_DO_KM = 30

export interface LeituraDeKm {
  km: number
  em: string
}

/**
 * sugestao is filled only when exactly one corrected reading fits, so pareceAlgarismoAMais can be
 * true while sugestao is null. dias is rounded to one decimal for display, while limite comes from
 * the unrounded period.
 */
export interface SaltoDeKm {
  salto: boolean
  rodados: number
  dias: number
  limite: number
  sugestao: number | null
  pareceAlgarismoAMais: boolean
}

/**
 * One shared object returned whenever there is nothing to compare, so callers must not change it.
 * Its limite of 0 means that no limit was worked out, not that no distance is allowed.
 */
const SEM_SALTO: SaltoDeKm = {
  salto: false,
  rodados: 0,
  dias: 0,
  limite: 0,
  sugestao: null,
  pareceAlgarismoAMais: false,
}

/** As leituras possíveis quando se digitou um algarismo a mais. */
function candidatosComAlgarismoAMais(digitado: number, ultimo: number, limite: number): number[] {
  const algarismos = String(digitado)
  // Drops each digit in turn and keeps the readings between the last one and the limit. With a
  // last reading of 45200, a limit of 1000 and 445250 typed, dropping either leading 4 gives 45250
  // and every other result falls below 45200. The Set merges those two equal results; without it
  // they would count as two candidates and the suggestion would be lost.
  const semUm = [...algarismos].map((_, i) => Number(algarismos.slice(0, i) + algarismos.slice(i + 1)))
  return [...new Set(semUm)].filter(km => km >= ultimo && km <= ultimo + limite)
}

export function saltoDeKm(digitado: number | null, ultima: LeituraDeKm, agoraIso: string): SaltoDeKm {
  const km = numero(digitado)
  // A last reading of zero or less gives no base for comparison. A typed value equal to or below
  // the last one is no jump either: pendenciaDoKm deals with lower readings before it calls this
  // function.
  if (km === null || !Number.isFinite(ultima.km) || ultima.km <= 0 || km <= ultima.km) return SEM_SALTO
  const de = paraMs(ultima.em)
  const ate = paraMs(agoraIso)
  const passados = de === null || ate === null ? MAXIMO_DE_DIAS_DO_KM : (ate - de) / MS_POR_DIA
  // The floor of one day lets two readings taken an hour apart differ by up to 1000 km, and also
  // covers a current time earlier than the last reading. Two and a half days give a limit of 2500
  // km; 45 days are cut to 30.
  const dias = Math.min(MAXIMO_DE_DIAS_DO_KM, Math.max(1, passados))
  const limite = Math.round(KM_POR_DIA * dias)
  const rodados = Math.round(km - ultima.km)
  // Strictly greater, so driving exactly the limit is accepted.
  const salto = rodados > limite
  // The candidates are built from the digits of the number as text, so the reading is rounded
  // first to keep a decimal point from being treated as a digit.
  const candidatos = salto ? candidatosComAlgarismoAMais(Math.round(km), ultima.km, limite) : []
  return {
    salto,
    rodados,
    dias: Math.round(dias * 10) / 10,
    limite,
    sugestao: candidatos.length === 1 ? candidatos[0]! : null,
    pareceAlgarismoAMais: candidatos.length > 0,
  }
}

function periodoDoSalto(dias: number): string {
  if (dias <= 1) return 'em menos de um dia'
  if (dias >= MAXIMO_DE_DIAS_DO_KM) return `em ${MAXIMO_DE_DIAS_DO_KM} dias ou mais`
  // The singular is tested on the rounded number, so that 1.4 reads "1 dia" and 1.5 reads "2
  // dias". Values that were raised to 1 or cut to 30 have already left through the two branches
  // above.
  return `em ${Math.round(dias)} ${Math.round(dias) === 1 ? 'dia' : 'dias'}`
}

export function mensagemDoSaltoDeKm(
  digitado: number,
  { rodados, dias, limite, sugestao, pareceAlgarismoAMais }: SaltoDeKm,
  ultima: LeituraDeKm,
): string {
  const palpite = pareceAlgarismoAMais ? ' Parece um algarismo a mais.' : ''
  // The general hint appears only when several corrections fit. With a single one, the message
  // offers that number instead, so the two texts are never shown together.
  const dica = sugestao === null ? palpite : ` Será ${comMilhares(sugestao)} km (um algarismo a mais)?`
  return (
    `O último km registrado deste carro é ${comMilhares(ultima.km)}; você escreveu ${comMilhares(digitado)}, ` +
    `o que daria ${comMilhares(rodados)} km rodados ${periodoDoSalto(dias)} — mais que o limite de ` +
    `${comMilhares(KM_POR_DIA)} km por dia (${comMilhares(limite)} km para esse tempo).${dica} Confira o painel. ` +
    'Se o carro rodou isso mesmo, quem cuida da frota libera com o motivo ' +
    '(Frota → o veículo → "Liberar km fora do esperado").'
  )
}

type KmDoVeiculo = Pick<Veiculo, 'kmAtual' | 'kmAtualEm'>

export const ultimaLeituraDoVeiculo = ({ kmAtual, kmAtualEm }: KmDoVeiculo): LeituraDeKm => ({
  km: kmAtual,
  em: kmAtualEm,
})

/**
 * Each field left out relaxes the check. Without a vehicle, only a missing or negative reading is
 * reported; without agoraIso, the jump is not examined; with liberado, neither the lower reading
 * nor the jump is.
 */
interface ConferenciaDoKm {
  veiculo: KmDoVeiculo | null
  agoraIso?: string
  liberado?: boolean
}

/** O que impede este km de valer para este carro, ou "". Serve à vistoria e ao abastecimento. */
export function pendenciaDoKm(km: number | null, { veiculo, agoraIso, liberado }: ConferenciaDoKm): string {
  if (km === null || !Number.isFinite(km)) return 'Falta a quilometragem do painel.'
  if (km < 0) return 'A quilometragem não pode ser negativa.'
  if (!veiculo || liberado) return ''
  // An equal reading passes, since the car may not have moved. This test must come before the jump
  // check, which treats lower readings as no jump and would let them through in silence.
  if (km < veiculo.kmAtual)
    return `A quilometragem (${comMilhares(km)}) está menor que a última registrada para este carro (${comMilhares(veiculo.kmAtual)}). Confira o painel — se o painel foi trocado, quem cuida da frota libera (Controle de Frota → o veículo).`
  if (!agoraIso) return ''
  const ultima = ultimaLeituraDoVeiculo(veiculo)
  const salto = saltoDeKm(km, ultima, agoraIso)
  return salto.salto ? mensagemDoSaltoDeKm(km, salto, ultima) : ''
}

// Para que se retira o carro

const LIMITES_DA_FINALIDADE = {
  rotaNome: 120,
  execId: 128,
  escoltaId: 128,
  codigo: 30,
  postoId: 128,
  postoNome: 120,
  clienteId: 128,
  clienteNome: 160,
  texto: 200,
} as const
type CampoDaFinalidade = keyof typeof LIMITES_DA_FINALIDADE

/**
 * campos decides what survives saving: finalidadeParaGravar keeps just these fields for the chosen
 * type and blanks the others. A new field also needs an entry in LIMITES_DA_FINALIDADE, whose keys
 * are the list lerFinalidade reads.
 */
export const TIPOS_DE_FINALIDADE: Readonly<
  Record<TipoDeFinalidade, { rotulo: string; campos: readonly CampoDaFinalidade[] }>
> = {
  posto: { rotulo: 'Posto', campos: ['postoId', 'postoNome', 'clienteId', 'clienteNome'] },
  escolta: { rotulo: 'Escolta', campos: ['escoltaId', 'codigo', 'clienteId', 'clienteNome'] },
  setor: { rotulo: 'Setor', campos: ['texto'] },
  rota: { rotulo: 'Rota', campos: ['rotaNome', 'execId'] },
  outro: { rotulo: 'Outro', campos: ['texto'] },
}
const IDS_DAS_FINALIDADES = Object.keys(TIPOS_DE_FINALIDADE) as TipoDeFinalidade[]

export const finalidadeVazia = (tipo: TipoDeFinalidade): FinalidadeDoUso => ({
  tipo,
  rotaNome: '',
  execId: '',
  escoltaId: '',
  codigo: '',
  postoId: '',
  postoNome: '',
  clienteId: '',
  clienteNome: '',
  texto: '',
})

/**
 * Starts from the blank purpose and writes over it only the given fields, so the result has every
 * key and anything outside campos is an empty string. When someone types a text under "outro" and
 * then switches to "posto", saving drops that text.
 */
const comOsCampos = (tipo: TipoDeFinalidade, dados: object, campos: readonly CampoDaFinalidade[]): FinalidadeDoUso => ({
  ...finalidadeVazia(tipo),
  ...Object.fromEntries(campos.map(campo => [campo, texto(comoMapa(dados)[campo], LIMITES_DA_FINALIDADE[campo])])),
})

function lerFinalidade(valor: unknown): FinalidadeDoUso | null {
  const dados = comoMapa(valor)
  const tipo = umDe(dados.tipo, IDS_DAS_FINALIDADES, null)
  // Reading takes every known field, even those that do not belong to the type; the narrowing by
  // type happens only on saving. An unrecognised type makes the whole purpose null.
  return tipo && comOsCampos(tipo, dados, Object.keys(LIMITES_DA_FINALIDADE) as CampoDaFinalidade[])
}

export const finalidadeParaGravar = (finalidade: FinalidadeDoUso): FinalidadeDoUso =>
  comOsCampos(finalidade.tipo, finalidade, TIPOS_DE_FINALIDADE[finalidade.tipo].campos)

export function pendenciaDaFinalidade(finalidade: FinalidadeDoUso | null): string {
  if (!finalidade) return 'Diga para que vai usar o carro.'
  // The checks rest on the ids, not on the names, so a station name without its id still counts as
  // not chosen. "rota" has no requirement here, and "outro" needs at least three characters after
  // trimming: "ir" is refused.
  const { tipo, postoId, escoltaId, texto: escrito } = finalidade
  if (tipo === 'posto' && !postoId) return 'Escolha o posto que vai atender.'
  if (tipo === 'escolta' && !escoltaId) return 'Abra a vistoria pela missão de escolta.'
  if (tipo === 'setor' && !escrito.trim()) return 'Diga qual setor vai usar o carro.'
  if (tipo === 'outro' && escrito.trim().length < 3) return 'Escreva para que vai usar o carro.'
  return ''
}

export function rotuloDaFinalidade(finalidade: FinalidadeDoUso | null): string {
  if (!finalidade) return 'Sem finalidade informada'
  const { tipo, rotaNome, codigo, postoNome, clienteNome, texto: escrito } = finalidade
  const { rotulo } = TIPOS_DE_FINALIDADE[tipo]
  const doCliente = clienteNome && ` (${clienteNome})`
  // An empty string before && yields the empty string itself, so missing details add nothing to
  // the label. For "posto" the client appears only beside a station name, while for "escolta" it
  // appears even without a code.
  const detalhes: Record<TipoDeFinalidade, string> = {
    rota: rotaNome && ` · ${rotaNome}`,
    escolta: `${codigo && ` · ${codigo}`}${doCliente}`,
    posto: postoNome && ` · ${postoNome}${doCliente}`,
    setor: escrito && ` · ${escrito}`,
    outro: escrito && ` · ${escrito}`,
  }
  return rotulo + detalhes[tipo]
}

// A leitura do que está guardado

function lerLeituraDoPainel(valor: unknown): LeituraDoPainel | null {
  const dados = comoMapa(valor)
  if (typeof dados.ehPainel !== 'boolean') return null
  // The number is considered only when the reading was marked legible, and the returned kmLegivel
  // is derived from the result. The two therefore agree: kmLegivel is true exactly when km is not
  // null.
  const km = dados.kmLegivel === true ? inteiroEntre(dados.km, 0, Number.MAX_SAFE_INTEGER) : null
  return {
    ehPainel: dados.ehPainel,
    kmLegivel: km !== null,
    km,
    confianca: umDe(dados.confianca, ['alta', 'media'], 'baixa'),
    oQueAparece: texto(dados.oQueAparece, 2000).trim().slice(0, 200),
    modelo: texto(dados.modelo, 60),
    em: texto(dados.em, 40),
  }
}

function lerPontoNoCarro(valor: unknown): PontoNoCarro | undefined {
  // A missing or non-numeric axis is replaced by 5, which fails the strict comparison and becomes
  // null. Each axis must lie strictly between -5 and 5: [1.2, 0.8, -2] is kept, while [1, 5, 0] is
  // refused, as is any list with a fourth element.
  const [x, y, z, ...resto] = comoLista(valor).map(eixo => (Math.abs(numero(eixo) ?? 5) < 5 ? Number(eixo) : null))
  if (x == null || y == null || z == null || resto.length) return undefined
  return [x, y, z]
}

function lerParteDaVistoria(parteId: string, valor: unknown): ParteDaVistoria | null {
  const dados = comoMapa(valor)
  const situacao = umDe(dados.situacao, ['ok', 'avaria'], null)
  // hasOwn refuses names that every object inherits, such as "toString", which a plain lookup
  // would find. Without a recognised situation the part counts as not inspected, which is
  // different from "ok".
  if (!situacao || !Object.hasOwn(PARTES_DO_VEICULO, parteId)) return null
  const ponto = lerPontoNoCarro(dados.ponto)
  const parte: ParteDoVeiculo = PARTES_DO_VEICULO[parteId as ParteId]
  // A part marked "ok" loses any damage stored with it, and a damaged one keeps only damage listed
  // for that part. Photo entries of 400 characters or more are dropped, not cut, since a shortened
  // one would no longer name the same photo. The ponto key is absent when there is no valid point.
  return {
    situacao,
    avarias: situacao === 'avaria' ? osConhecidos(dados.avarias, parte.avarias) : [],
    observacao: texto(dados.observacao, 500),
    fotos: comoLista(dados.fotos)
      .filter((foto): foto is string => typeof foto === 'string' && foto.length < 400)
      .slice(0, 12),
    ...(ponto && { ponto }),
  }
}

const isoDoCarimbo = (carimbo: unknown): string =>
  typeof carimbo === 'object' ? paraISO(carimbo).replace(/\.\d+Z$/, 'Z') : ''

const lerPartes = (valor: unknown): Record<string, ParteDaVistoria> => {
  const guardadas = comoMapa(valor)
  // Goes through the known ids and not the stored keys, so unknown parts disappear and the order
  // is fixed. Parts without a valid record are left out instead of set to null; contarPartes
  // counts a part as inspected by its presence.
  return Object.fromEntries(
    IDS_DAS_PARTES.flatMap(id => {
      const parte = lerParteDaVistoria(id, guardadas[id])
      return parte ? [[id, parte]] : []
    }),
  )
}

const lerItens = (valor: unknown): Record<string, 'ok' | 'falta'> => {
  const guardados = comoMapa(valor)
  return Object.fromEntries(
    IDS_DOS_ITENS.flatMap(id => {
      const resposta = umDe(guardados[id], ['ok', 'falta'], null)
      return resposta ? [[id, resposta]] : []
    }),
  )
}

const lerLimpeza = (valor: unknown): Limpeza | null => umDe(valor, ['limpo', 'sujo'], null)
const lerTipo = (valor: unknown): TipoDeVistoria => umDe(valor, ['Devolução', 'Mensal'], 'Retirada')
const lerKm = (valor: unknown): number | null => {
  // The range reaches one past the maximum and the next line discards that extra value. A reading
  // above the maximum thus becomes null and cannot pass for a plausible one at the limit;
  // KM_MAXIMO itself is accepted.
  const km = inteiroEntre(valor, 0, KM_MAXIMO + 1)
  return km !== null && km <= KM_MAXIMO ? km : null
}

function lerPonto(valor: unknown): Ponto | null {
  const { lat, lng } = comoMapa(valor)
  // Missing coordinates become NaN so that the pair keeps its numeric type and posicaoValida alone
  // decides whether there is a position.
  const ponto = { lat: numero(lat) ?? Number.NaN, lng: numero(lng) ?? Number.NaN }
  return posicaoValida(ponto) ? ponto : null
}

function lerEntrega(valor: unknown): EntregaDoVeiculo | null {
  const dados = comoMapa(valor)
  const modo = umDe(dados.modo, ['base', 'pessoa'], null)
  return modo && { modo, uid: texto(dados.uid, 128), nome: texto(dados.nome, 120), lugar: texto(dados.lugar, 120) }
}

const lerPerguntas = (valor: unknown): PerguntaDaVistoria[] =>
  comoLista(valor)
    .map(comoMapa)
    .flatMap(({ id, texto: pergunta }) =>
      typeof id === 'string' && typeof pergunta === 'string'
        ? { id: id.slice(0, 40), texto: pergunta.slice(0, 160) }
        : [],
    )
    .slice(0, 30)

function lerRespostas(valor: unknown, perguntas: readonly PerguntaDaVistoria[]): Record<string, RespostaDaVistoria> {
  // The question ids come from stored data. A Map finds only entries that were really stored,
  // whereas indexing the object with an id such as "constructor" would reach an inherited member.
  // Answers to questions not in the list are dropped.
  const guardadas = new Map(Object.entries(comoMapa(valor)))
  return Object.fromEntries(
    perguntas.flatMap(({ id }) => {
      const { situacao, observacao } = comoMapa(guardadas.get(id))
      const lida = umDe(situacao, ['ok', 'problema'], null)
      return lida ? [[id, { situacao: lida, observacao: texto(observacao, 300) }]] : []
    }),
  )
}

/** O que uma vistoria, ou o estado do carro, diz a quem se compara com ela. */
export function lerAnterior(valor: unknown): VistoriaAnterior | null {
  const dados = comoMapa(valor)
  // Without an id there is no inspection to refer to, so the result is null and callers treat it
  // as having no previous one. Here the two cleanliness values sit at the top level, unlike in
  // lerVistoria, where they are nested under limpeza.
  if (typeof dados.id !== 'string' || !dados.id) return null
  return {
    id: dados.id.slice(0, 100),
    tipo: lerTipo(dados.tipo),
    em: texto(dados.em, 40),
    motoristaNome: texto(dados.motoristaNome, 120),
    km: lerKm(dados.km),
    combustivelPct: numeroEntre(dados.combustivelPct, 0, 100),
    limpezaInterna: lerLimpeza(dados.limpezaInterna),
    limpezaExterna: lerLimpeza(dados.limpezaExterna),
    itensDoVeiculo: lerItens(dados.itensDoVeiculo),
    partes: lerPartes(dados.partes),
  }
}

/**
 * The moment may be stored as text or as a timestamp object, and both end up as text. Entries
 * without a reason are dropped, and the newest come first; an unreadable date sorts as 0 and so
 * falls to the end.
 */
const lerCorrecoes = (valor: unknown): Vistoria['correcoesKm'] =>
  comoLista(valor)
    .map(comoMapa)
    .map(({ de, para, motivo, porNome, em }) => ({
      de: numero(de),
      para: numero(para) ?? 0,
      motivo: texto(motivo, MAXIMO_DO_MOTIVO),
      porNome: texto(porNome, 120),
      em: typeof em === 'string' ? em.slice(0, 40) : isoDoCarimbo(em),
    }))
    .filter(({ motivo }) => motivo)
    .sort((a, b) => (paraMs(b.em) ?? 0) - (paraMs(a.em) ?? 0))

const CONFERENCIA_AUTOMATICA = 'Conferência automática'

export function lerVistoria(dados: unknown, id: string): Vistoria {
  const v = comoMapa(dados)
  const placa = normalizarPlaca(v.placa)
  const modelo = texto(v.modelo, 80)
  const limpeza = comoMapa(v.limpeza)
  const status = umDe(v.status, ['Aprovada', 'Reprovada'], 'Pendente')
  const aprovadorUid = texto(v.aprovadorUid, 128) || null
  // The stored mark is not enough: the inspection must also be approved and have no approver uid.
  // The automatic name is then used only if no approver name was stored.
  const conferenciaAutomatica = v.conferenciaAutomatica === true && status === 'Aprovada' && !aprovadorUid
  const fotoPainel = texto(v.fotoPainel, 300)
  // The limit is one more than the 64 digits of a hash, so an overlong text cannot be shortened
  // into something that passes HASH.
  const hash = texto(v.fotoPainelHash, 65)
  // Read before the result is built because the answers are looked up by these ids, after they
  // have been cut to length.
  const perguntas = lerPerguntas(v.perguntas)
  const foraDeOrdem = umDe(v.foraDeOrdem, ['devolucao-sem-retirada', 'retirada-com-carro-em-uso'], null)
  // A stored id takes precedence over the one passed in. For the expected parts and items, a
  // missing list and an empty one differ: without an array the defaults apply, while an empty
  // array means that nothing was expected.
  return {
    id: texto(v.id, 100) || id,
    modelo2: v.modeloVistoria === 2,
    tipo: lerTipo(v.tipo),
    fotoPainel: fotoPainel.endsWith('.jpg') ? fotoPainel : null,
    fotoPainelOrigem: umDe(v.fotoPainelOrigem, ['camera', 'arquivo'], null),
    fotoPainelHash: HASH.test(hash) ? hash : null,
    leituraDoPainel: lerLeituraDoPainel(v.leituraDoPainel),
    leituraDoPainelPulada: texto(v.leituraDoPainelPulada, 200),
    placa,
    modelo,
    veiculo: texto(v.veiculo, 120) || [placa, modelo].filter(Boolean).join(' · '),
    km: lerKm(v.km),
    combustivelPct: numeroEntre(v.combustivelPct, 0, 100),
    limpezaInterna: lerLimpeza(limpeza.interna),
    limpezaExterna: lerLimpeza(limpeza.externa),
    itensDoVeiculo: lerItens(v.itensDoVeiculo),
    partes: lerPartes(v.partes),
    observacoes: texto(v.observacoes, 2000),
    motoristaUid: texto(v.motoristaUid, 128),
    motoristaNome: texto(v.motoristaNome, 120),
    ...lerFichaDita(v),
    em: texto(v.em, 40),
    geo: lerPonto(v.geo),
    aprovacaoGeo: lerPonto(v.aprovacaoGeo),
    assinadaPeloMotorista: v.assinadaPeloMotorista === true,
    assinadaPeloAprovador: v.assinadaPeloAprovador === true,
    assinaturaGuardada: v.assinaturaGuardada === true,
    status,
    aprovadorUid,
    aprovadorNome: texto(v.aprovadorNome, 120) || (conferenciaAutomatica ? CONFERENCIA_AUTOMATICA : null),
    aprovadaEm: texto(v.aprovadaEm, 40) || null,
    motivoReprovacao: texto(v.motivoReprovacao, 500),
    itensAntigos: comoLista(v.itens)
      .map(comoMapa)
      .flatMap(({ nome, ok }) => (typeof nome === 'string' ? { nome: nome.slice(0, 120), ok: ok !== false } : [])),
    retiradaId: texto(v.retiradaId, 128) || null,
    devolucaoId: texto(v.devolucaoId, 128) || null,
    foraDeOrdem,
    retiradaAbertaId: texto(v.retiradaAbertaId, 128) || null,
    confirmacaoPropria: v.confirmacaoPropria === true,
    conferenciaAutomatica,
    // O par refaz-se quando chega a vistoria que faltava: o que só por isso parecia errado deixa de o estar.
    paraConferir: textos(v.paraConferir)
      .filter(frase => foraDeOrdem || !dizComQuemEstava(frase))
      .slice(0, 10),
    kmOriginal: numero(v.kmOriginal),
    correcoesKm: lerCorrecoes(v.correcoesKm),
    participantes: textos(v.participantes),
    comparadaCom: lerAnterior(v.comparadaCom),
    kmAntes: lerKm(v.kmAntes),
    entrega: lerEntrega(v.entrega),
    finalidade: lerFinalidade(v.finalidade),
    veiculoId: texto(v.veiculoId, 128),
    modeloId: texto(v.modeloId, 40),
    modeloNome: texto(v.modeloNome, 60),
    partesPrevistas: Array.isArray(v.partesPrevistas)
      ? osConhecidos(v.partesPrevistas, IDS_DAS_PARTES)
      : [...IDS_DAS_PARTES],
    itensPrevistos: Array.isArray(v.itensPrevistos) ? osConhecidos(v.itensPrevistos, IDS_DOS_ITENS) : [...ITENS_PADRAO],
    perguntas,
    respostas: lerRespostas(v.respostas, perguntas),
    liberacaoKm: lerLiberacaoDeKm(v.liberacaoKm),
  }
}

/** SHA-256, como a página o escreve. */
export const HASH = /^[0-9a-f]{64}$/

// O formulário

export const vistoriaEmBranco = (tipo: TipoDeVistoria = 'Retirada'): FormularioDeVistoria => ({
  tipo,
  placa: '',
  modelo: '',
  veiculoId: '',
  km: null,
  combustivelPct: null,
  limpezaInterna: null,
  limpezaExterna: null,
  itensDoVeiculo: {},
  partes: {},
  observacoes: '',
  modeloId: '',
  modeloNome: '',
  partesPrevistas: [...IDS_DAS_PARTES],
  itensPrevistos: [...ITENS_PADRAO],
  perguntas: [],
  respostas: {},
  liberacaoKm: null,
  entrega: null,
  fotoPainel: null,
  fotoPainelOrigem: null,
  fotoPainelHash: null,
  finalidade: null,
})

/**
 * A function and not a constant, so each part receives its own arrays and adding a photo to one
 * does not add it to the others.
 */
const parteOk = (): ParteDaVistoria => ({ situacao: 'ok', avarias: [], observacao: '', fotos: [] })

/**
 * Besides being shown, this phrase is the marker by which a copied damage is recognised in saved
 * observations. It is searched for in lowercased text, so it must stay in lower case, and changing
 * it would stop older records from being recognised.
 */
const JA_ESTAVA = 'já estava na vistoria anterior'

/** A avaria que a parte já tinha, para que ninguém responda pela de outro. */
function avariaConhecida(anterior: PartesDaVistoria | null, parteId: string): ParteDaVistoria | null {
  const antes = anterior?.partes[parteId]
  if (antes?.situacao !== 'avaria') return null
  const { observacao } = antes
  // Keeps the note from piling up as a damage passes from one inspection to the next. "Risco"
  // becomes "Risco (já estava na vistoria anterior)" the first time and stays like that
  // afterwards.
  const jaDiz = observacao.toLowerCase().includes(JA_ESTAVA)
  const nota = observacao ? `${observacao} (${JA_ESTAVA})` : 'Já estava na vistoria anterior.'
  // The old photos are not carried over, since nobody took them in this inspection. The empty list
  // together with the note is what soRepeteAAnterior looks for.
  return { ...antes, observacao: jaDiz ? observacao : nota, fotos: [] }
}

/** Ninguém a viu agora: o telefone copiou-a do que sabia do carro. */
export const soRepeteAAnterior = ({ situacao, observacao, fotos }: ParteDaVistoria): boolean =>
  situacao === 'avaria' && !fotos.length && observacao.toLowerCase().includes(JA_ESTAVA)

/** Onde tudo começa "ok", a avaria que o carro já tinha começa como avaria. */
export function vistoriaDoModelo(
  modelo: ModeloDeVistoria,
  veiculo: Pick<Veiculo, 'id' | 'placa' | 'modelo'> | null,
  tipo: TipoDeVistoria,
  anterior: PartesDaVistoria | null = null,
): FormularioDeVistoria {
  const partesPrevistas = osConhecidos(modelo.partes, IDS_DAS_PARTES)
  const itensPrevistos = osConhecidos(modelo.itens, IDS_DOS_ITENS)
  // The blank form is spread first so that the fields below replace its defaults. When the model
  // does not start everything as ok, the parts stay empty, earlier damage included, and are
  // reported as pending. The questions are copied so that changes to the form do not reach the
  // model.
  return {
    ...vistoriaEmBranco(tipo),
    veiculoId: veiculo?.id ?? '',
    placa: veiculo?.placa ?? '',
    modelo: veiculo?.modelo ?? '',
    modeloId: modelo.id,
    modeloNome: modelo.nome,
    partesPrevistas,
    itensPrevistos,
    perguntas: modelo.perguntas.map(pergunta => ({ ...pergunta })),
    partes: modelo.partesJaOk
      ? Object.fromEntries(partesPrevistas.map(id => [id, avariaConhecida(anterior, id) ?? parteOk()]))
      : {},
    itensDoVeiculo: modelo.itensJaOk ? Object.fromEntries(itensPrevistos.map(id => [id, 'ok' as const])) : {},
  }
}

export function completarVistoria(
  form: FormularioDeVistoria,
  anterior: PartesDaVistoria | null,
  lugarPadrao = '',
): FormularioDeVistoria {
  // The defaults go first and the given answers after them, so an answer already given is never
  // overwritten. With parts A and B expected and only A answered, A stays as it was and B gets the
  // default. Answers for ids outside the expected list are kept too.
  const preencher = <V>(ids: readonly string[], ditos: Record<string, V>, valor: (id: string) => V) => ({
    ...Object.fromEntries(ids.map(id => [id, valor(id)])),
    ...ditos,
  })
  // Reading, fuel, dashboard photo and purpose are not filled in, because no default could stand
  // for them; if empty, they remain for pendenciasDaVistoria to report.
  return {
    ...form,
    partes: preencher(form.partesPrevistas, form.partes, id => avariaConhecida(anterior, id) ?? parteOk()),
    itensDoVeiculo: preencher(form.itensPrevistos, form.itensDoVeiculo, () => 'ok'),
    respostas: preencher(
      form.perguntas.map(({ id }) => id),
      form.respostas,
      () => ({ situacao: 'ok', observacao: '' }),
    ),
    limpezaInterna: form.limpezaInterna ?? 'limpo',
    limpezaExterna: form.limpezaExterna ?? 'limpo',
    entrega: form.entrega ?? { modo: 'base', uid: '', nome: '', lugar: lugarPadrao },
  }
}

export function contarPartes(
  partes: Readonly<Record<string, ParteDaVistoria>>,
  previstas: readonly string[],
): { total: number; conferidas: number; comAvaria: number } {
  // total and conferidas look only at the expected parts, so their difference is never negative.
  // comAvaria counts every recorded part, including damage on one that was not expected.
  return {
    total: previstas.length,
    conferidas: previstas.filter(id => partes[id]).length,
    comAvaria: Object.values(partes).filter(({ situacao }) => situacao === 'avaria').length,
  }
}

// A comparação com a anterior

export type PartesDaVistoria = Pick<VistoriaAnterior, 'partes'>

/**
 * avarias holds only the damage that belongs to the list the entry is in, while registro is the
 * whole record and may contain more. The record is the current one, except in naoAparecemMais,
 * where it is the previous one.
 */
export interface AvariaComparada {
  parte: ParteId
  avarias: string[]
  registro: ParteDaVistoria
}

/**
 * One part can appear in both novas and jaExistiam when it has old and new damage. If the reading
 * went down, kmRodados is null and kmVoltou is true, which sets that case apart from a missing
 * reading, where kmVoltou is false.
 */
export interface ComparacaoDeVistorias {
  anterior: Pick<VistoriaAnterior, 'id' | 'tipo' | 'em' | 'motoristaNome' | 'km'>
  novas: AvariaComparada[]
  jaExistiam: AvariaComparada[]
  naoAparecemMais: AvariaComparada[]
  kmRodados: number | null
  kmVoltou: boolean
  combustivelAntes: number | null
  itensQueSumiram: ItemDoVeiculo[]
  limpezaPiorou: { interna: boolean; externa: boolean }
}

export function compararPartes(
  antes: PartesDaVistoria['partes'],
  agora: PartesDaVistoria['partes'],
): Pick<ComparacaoDeVistorias, 'novas' | 'jaExistiam' | 'naoAparecemMais'> {
  const achadas: ReturnType<typeof compararPartes> = { novas: [], jaExistiam: [], naoAparecemMais: [] }
  for (const parte of IDS_DAS_PARTES) {
    const registro = agora[parte]
    const anterior = antes[parte]?.situacao === 'avaria' ? antes[parte] : null
    // Damage counts as gone only when the part was explicitly marked ok now. A part not inspected
    // this time says nothing about it and enters no list.
    if (registro?.situacao === 'ok' && anterior)
      achadas.naoAparecemMais.push({ parte, avarias: anterior.avarias, registro: anterior })
    if (registro?.situacao !== 'avaria') continue
    if (!anterior) {
      achadas.novas.push({ parte, avarias: registro.avarias, registro })
      continue
    }
    // If the earlier record says the part was damaged without saying how, any damage seen now
    // counts as known, so nobody is blamed for what was only poorly described before.
    const jaHavia = (avaria: string) => !anterior.avarias.length || anterior.avarias.includes(avaria)
    const conhecidas = registro.avarias.filter(jaHavia)
    const novas = registro.avarias.filter(avaria => !jaHavia(avaria))
    // With A recorded before and A and B now, A goes to jaExistiam and B to novas. The second
    // condition keeps a damaged part with no damage chosen yet, which would otherwise be missing
    // from both lists.
    if (conhecidas.length || !registro.avarias.length) achadas.jaExistiam.push({ parte, avarias: conhecidas, registro })
    if (novas.length) achadas.novas.push({ parte, avarias: novas, registro })
  }
  return achadas
}

export function compararComAnterior(
  anterior: VistoriaAnterior,
  atual: Omit<VistoriaAnterior, 'id' | 'em' | 'tipo' | 'motoristaNome'>,
): ComparacaoDeVistorias {
  const { id, tipo, em, motoristaNome, km } = anterior
  const rodados = km === null || atual.km === null ? null : atual.km - km
  // Only a change from clean to dirty counts; when either side was not answered, nothing is said
  // to have got worse.
  const piorou = (campo: 'limpezaInterna' | 'limpezaExterna') => anterior[campo] === 'limpo' && atual[campo] === 'sujo'
  return {
    anterior: { id, tipo, em, motoristaNome, km },
    ...compararPartes(anterior.partes, atual.partes),
    kmRodados: rodados !== null && rodados >= 0 ? rodados : null,
    kmVoltou: rodados !== null && rodados < 0,
    combustivelAntes: anterior.combustivelPct,
    itensQueSumiram: IDS_DOS_ITENS.filter(
      item => anterior.itensDoVeiculo[item] === 'ok' && atual.itensDoVeiculo[item] === 'falta',
    ),
    limpezaPiorou: { interna: piorou('limpezaInterna'), externa: piorou('limpezaExterna') },
  }
}

// O que falta para salvar

const nomeDaParte = (id: string): string => PARTES_DO_VEICULO[id as ParteId]?.nome ?? id
const nomesDosItens = (ids: readonly ItemDoVeiculo[]): string =>
  emLista(ids.map(id => ITENS_DO_VEICULO[id].toLowerCase()))

/**
 * exigirFotos is true when omitted, and it also governs whether the purpose is demanded.
 * temAssinatura produces a message only when it is explicitly false, so callers that do not deal
 * with signatures can leave it out.
 */
export interface ConferenciaDaVistoria {
  exigirFotos?: boolean
  anterior?: Pick<VistoriaAnterior, 'km' | 'partes'> | null
  veiculo?: (KmDoVeiculo & Pick<Veiculo, 'liberacaoKm'>) | null
  agoraIso?: string
  temAssinatura?: boolean
}

function pendenciasDasPartes(
  { partes, partesPrevistas }: FormularioDeVistoria,
  anterior: PartesDaVistoria | null,
  exigirFotos: boolean,
): (string | false)[] {
  const { total, conferidas } = contarPartes(partes, partesPrevistas)
  const faltam = total - conferidas
  // Without a previous inspection everything is compared with an empty set, so all damage is new
  // and needs a photo. Damage copied from the previous one falls into jaExistiam and needs none,
  // unless new damage is added to the same part.
  const novasSemFoto = compararPartes(anterior?.partes ?? {}, partes).novas.filter(
    ({ registro }) => !registro.fotos.length,
  )
  return [
    faltam > 0 &&
      `${faltam === 1 ? 'Falta conferir 1 parte' : `Faltam conferir ${faltam} partes`} do carro. Toque nelas no desenho, ou use "Marcar o restante como sem avaria".`,
    ...partesPrevistas
      .filter(id => partes[id]?.situacao === 'avaria' && !partes[id].avarias.length)
      .map(id => `Diga qual é a avaria em: ${nomeDaParte(id)}.`),
    exigirFotos &&
      novasSemFoto.length > 0 &&
      `Tire ao menos uma foto da avaria nova em: ${emLista(novasSemFoto.map(({ parte }) => nomeDaParte(parte)))}.`,
  ]
}

function pendenciasDasPerguntas({ perguntas, respostas }: FormularioDeVistoria): (string | false)[] {
  const entreAspas = (pergunta: PerguntaDaVistoria) => `"${pergunta.texto}"`
  const semResposta = perguntas.filter(({ id }) => !respostas[id])
  // A problem needs a description, and blank spaces do not count as one. Unanswered questions are
  // gathered into a single message, while each problem without a description gets its own.
  const semDizerOQue = perguntas.filter(
    ({ id }) => respostas[id]?.situacao === 'problema' && !respostas[id].observacao.trim(),
  )
  return [
    semResposta.length > 0 && `Falta responder: ${emLista(semResposta.map(entreAspas))}.`,
    ...semDizerOQue.map(pergunta => `Diga qual é o problema em ${entreAspas(pergunta)}.`),
  ]
}

function pendenciaDaEntrega({ tipo, entrega }: FormularioDeVistoria): string {
  if (tipo === 'Mensal') return ''
  const verbo = tipo === 'Retirada' ? 'pegou' : 'deixou'
  if (!entrega) return `Diga onde você ${verbo} o carro: na base ou com uma pessoa.`
  // Only the person's name is required: the uid may be empty, and handing over at the base is
  // accepted without a place.
  return entrega.modo === 'pessoa' && !entrega.nome.trim() ? `Diga com quem você ${verbo} o carro.` : ''
}

export type CampoDaVistoria =
  | 'veiculo'
  | 'partes'
  | 'km'
  | 'fotoPainel'
  | 'combustivel'
  | 'limpeza'
  | 'itens'
  | 'perguntas'
  | 'finalidade'
  | 'entrega'
  | 'assinatura'

export interface PendenciaDaVistoria {
  campo: CampoDaVistoria
  texto: string
}

/** O que falta para salvar, na ordem em que se diz, e onde. */
export function pendenciasDaVistoria(
  form: FormularioDeVistoria,
  { exigirFotos = true, anterior = null, veiculo = null, agoraIso, temAssinatura }: ConferenciaDaVistoria = {},
): PendenciaDaVistoria[] {
  const { km } = form
  // Both releases are needed, the one on the vehicle and the one in the form. With only one of
  // them the odometer checks still apply.
  const liberado = Boolean(veiculo?.liberacaoKm && form.liberacaoKm)
  // Used only when the vehicle is not supplied. With it, pendenciaDoKm already compares against
  // the vehicle's own last reading, which may be more recent than the previous inspection.
  const menorQueAAnterior = !veiculo && km !== null && anterior?.km != null && km < anterior.km
  // Ids that are not known items are removed first, because nobody could answer them on the form
  // and nomesDosItens needs each id to exist in ITENS_DO_VEICULO.
  const itensSemResposta = osConhecidos(form.itensPrevistos, IDS_DOS_ITENS).filter(id => !form.itensDoVeiculo[id])
  // Discards both false and the empty string, which lets the checks be written as conditions with
  // && and lets helpers return "" for nothing pending.
  const em = (campo: CampoDaVistoria, ...frases: (string | false)[]): PendenciaDaVistoria[] =>
    frases.flatMap(texto => (texto ? { campo, texto } : []))
  // The order here is the order in which the messages are given. The purpose is asked only on a
  // pickup, and only when photos are required.
  return [
    ...em('veiculo', !form.veiculoId && !normalizarPlaca(form.placa) && 'Escolha o veículo.'),
    ...em('partes', ...pendenciasDasPartes(form, anterior, exigirFotos)),
    ...em(
      'km',
      pendenciaDoKm(km, { veiculo, agoraIso, liberado }) ||
        (menorQueAAnterior &&
          `A quilometragem (${comMilhares(km)}) está menor que a da última vistoria deste carro (${comMilhares(anterior.km!)}). Confira o painel.`),
    ),
    ...em('fotoPainel', exigirFotos && !form.fotoPainel && 'Falta a foto do painel (mostrando a quilometragem).'),
    ...em('combustivel', form.combustivelPct === null && 'Falta o nível de combustível.'),
    ...em(
      'limpeza',
      !form.limpezaInterna && 'Falta dizer se o carro está limpo por dentro.',
      !form.limpezaExterna && 'Falta dizer se o carro está limpo por fora.',
    ),
    ...em(
      'itens',
      itensSemResposta.length > 0 &&
        `Falta conferir ${itensSemResposta.length === 1 ? 'o item' : 'os itens'}: ${nomesDosItens(itensSemResposta)}.`,
    ),
    ...em('perguntas', ...pendenciasDasPerguntas(form)),
    ...em('finalidade', form.tipo === 'Retirada' && exigirFotos && pendenciaDaFinalidade(form.finalidade)),
    ...em('entrega', pendenciaDaEntrega(form)),
    ...em('assinatura', temAssinatura === false && 'Falta a sua assinatura.'),
  ]
}

// As frases dos papéis

export function fraseDaEntrega({
  tipo,
  status,
  entrega,
  motoristaNome,
}: Pick<Vistoria, 'tipo' | 'status' | 'entrega' | 'motoristaNome'>): string {
  if (!entrega) return ''
  const verbo = tipo === 'Devolução' ? 'deixou' : 'pegou'
  const inicio = `${motoristaNome || 'Quem registrou'} declarou que ${verbo} o veículo`
  if (entrega.modo === 'pessoa') return `${inicio} com ${entrega.nome}.`
  const lugar = entrega.lugar ? `na base (${entrega.lugar})` : 'na base'
  // Only a return left at the base and still pending gets this ending; a handover to a person has
  // already returned above.
  const espera = tipo === 'Devolução' && status === 'Pendente' ? ', aguardando a baixa de quem cuida da frota' : ''
  return `${inicio} ${lugar}${espera}.`
}

export function fraseDosItens(itens: Readonly<Record<string, 'ok' | 'falta'>>, previstos: readonly string[]): string {
  const conhecidos = osConhecidos(previstos, IDS_DOS_ITENS)
  const estavam = conhecidos.filter(id => itens[id] === 'ok')
  const faltavam = conhecidos.filter(id => itens[id] === 'falta')
  // Unanswered items are left out of the sentences instead of being reported as missing, and with
  // no answers at all there is no sentence. With three expected, two present and one unanswered,
  // only the two present are named, without claiming that all were there.
  if (!estavam.length && !faltavam.length) return ''
  if (estavam.length === conhecidos.length)
    return `Todos os itens obrigatórios estavam no veículo (${nomesDosItens(estavam)}).`
  return [
    estavam.length > 0 && `Estavam no veículo: ${nomesDosItens(estavam)}.`,
    faltavam.length > 0 &&
      `${faltavam.length === 1 ? 'Não estava' : 'Não estavam'} no veículo: ${nomesDosItens(faltavam)}.`,
  ]
    .filter(Boolean)
    .join(' ')
}
