/*
 * Turns loosely stored checklist models and executions into complete, bounded objects, and works
 * out results, pending tasks and scores from them. A model goes through lerModelo; while it is
 * filled in, resultadoDoItem judges each answer, and pending tasks, stored answers and scores all
 * build on that judgement. Stored executions come back through lerExecucao and are scored by the
 * same calcularNota. The functions keep no shared state and do not change their input, and the
 * readers replace bad values with defaults instead of throwing.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { paraISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { porcentagem } from '@/data/texto/numeros'
import type { NumLugar } from '@/escalas/valendo/lugarSemServico'
import { inteiroEntre, numero, texto, umDe } from '@/frota/regras/valores'
import { MAXIMO_DE_FOTOS_POR_ITEM, MAXIMO_DE_VIDEOS_POR_ITEM } from './limites'

/**
 * Used when grouping; lerItem itself leaves a missing area empty.
 */
export const SECAO_PADRAO = 'Geral'

const META_PADRAO = 90
/**
 * A lower goal does not lower this bar: with a goal of 80, 92 is within the goal and 95 is
 * excellent.
 */
const PISO_DO_EXCELENTE = 95
/**
 * Points below the goal that still count as attention: with the default goal of 90, scores from 70
 * up to 90.
 */
const FAIXA_DE_ATENCAO = 20
const MAXIMO_DE_OPCOES = 12

/**
 * Serves both as the run-time list for umDe and as the source of the type. A new entry also needs
 * its case in resultadoDoItem.
 */
const TIPOS = ['conforme', 'simnao', 'numero', 'escolha', 'texto', 'foto'] as const
export type TipoDoItem = (typeof TIPOS)[number]

const REGRAS_DA_FOTO = ['sempre', 'se-nao-conforme', 'opcional'] as const
export type RegraDaFoto = (typeof REGRAS_DA_FOTO)[number]

const RESULTADOS = ['conforme', 'nao-conforme', 'na', 'informado'] as const
export type ResultadoDoItem = (typeof RESULTADOS)[number]

export interface OpcaoDoItem {
  texto: string
  boa: boolean
}

export interface ItemDoChecklist {
  id: string
  nome: string
  tipo: TipoDoItem
  /** "" quando o item não tem área. */
  secao: string
  ajuda: string
  obrigatorio: boolean
  critico: boolean
  peso: number
  foto: RegraDaFoto
  permiteNA: boolean
  /** Só em "simnao". */
  respostaBoa: 'sim' | 'nao'
  /** A faixa aceita, só em "numero". */
  min: number | null
  /**
   * Both limits belong to the accepted range, and either may be null to leave that side open.
   */
  max: number | null
  unidade: string
  /** Só em "escolha". */
  opcoes: OpcaoDoItem[]
}

/** Um modelo como está guardado; para aplicar as regras, passa antes por `lerModelo`. */
export interface ModeloChecklist extends NumLugar {
  id: string
  nome: string
  funcionarioId?: string | null
  funcionarioNome?: string | null
  clienteId?: string | null
  clienteNome?: string | null
  postoId?: string | null
  postoNome?: string | null
  /** "HH:MM", ou vazia. */
  horaLimite?: string | null
  /** 0 é domingo; vazia quer dizer todos os dias. */
  diasSemana?: number[]
  meta?: number | null
  enviarAoCliente?: boolean
  exigirAssinatura?: boolean
  exigirQr?: boolean
  modeloProntoId?: string | null
  /** Feito nas rotas dos supervisores, e não como rotina do posto. */
  paraVisita?: boolean
  /**
   * Unchecked until lerModelo reads them, hence unknown.
   */
  itens?: unknown[]
  /** Sem ele, vale como "Ativo". */
  status?: 'Ativo' | 'Inativo'
  criadoPorUid?: string
  criadoPorNome?: string
  criadoEm?: unknown
}

export interface ModeloLido {
  id: string
  nome: string
  itens: ItemDoChecklist[]
  /** As áreas, na ordem em que aparecem. */
  secoes: string[]
  meta: number | null
  enviarAoCliente: boolean
  exigirAssinatura: boolean
  exigirQr: boolean
}

/**
 * Which field counts depends on the item type: marca for "conforme", fotos for "foto", valor for
 * the others. A marca of "na" goes first wherever the item permits it.
 */
export interface RespostaDoItem {
  marca?: 'conforme' | 'nao-conforme' | 'na'
  valor?: string | number
  obs?: string
  fotos?: string[]
  videos?: string[]
}

/**
 * Keyed by item id, so changing an item's id loses its answer.
 */
export type Respostas = Readonly<Record<string, RespostaDoItem>>

/**
 * Copies the name, weight and critical flag from the model, so later edits to the model do not
 * change the score of a finished execution.
 */
export interface ItemDaExecucao {
  itemId: string
  nome: string
  secao: string | null
  tipo: TipoDoItem
  resultado: ResultadoDoItem
  /**
   * False only for "nao-conforme"; "na" and "informado" count as ok.
   */
  ok: boolean
  valor: string | null
  obs: string | null
  fotos: string[]
  /** Das execuções antigas, que tinham uma foto só. */
  fotoUrl: string | null
  videos: string[]
  critico: boolean
  peso: number
}

export type StatusDaExecucao = 'concluido' | 'com_pendencias'

export interface LocalDoChecklist {
  postoId: string | null
  postoNome: string | null
  clienteId: string | null
  clienteNome: string | null
}

/** Uma execução como está guardada; telas e relatórios a leem por `lerExecucao`. */
export interface ExecucaoChecklist extends LocalDoChecklist {
  id: string
  versao?: 2
  checklistId: string
  checklistNome: string
  funcionarioUid: string
  funcionarioNome: string
  /** Só no telefone do posto, cuja conta é de todos: a ficha de quem disse que era, ou vazia. */
  funcionarioId?: string
  /** De `quemVeOChecklist`: quem só lê o que é seu acha por aqui. */
  visivelA?: string[]
  data: string
  em: string
  inicioEm: string
  respostas: ItemDaExecucao[]
  observacoes: string
  geo: { lat: number; lng: number } | null
  status: StatusDaExecucao
  meta: number | null
  nota: Pick<NotaDoChecklist, 'pct' | 'conformes' | 'naoConformes' | 'na' | 'reprovado'>
  /** O desenho está em `checklists_assinaturas`, com o mesmo id: 19 kB que as listas não carregam. */
  assinatura: { nome: string; em: string } | null
  qrLido: { texto: string; em: string } | null
  qrMotivo: string | null
  paraConferir?: string[]
  visitaExecId?: string
  visitaPostoId?: string
  /** Só o servidor confere o segredo da placa. */
  qrConferencia?: 'conferido' | 'nao-confere'
  relatorio?: { enviadoEm?: string; paraMascarado?: string }
  /** Se nesse dia o checklist ia ao cliente. Quem escreve é o servidor. */
  aoCliente?: boolean
}

/** A conta que preencheu e o posto: um login de posto vê o que se fez nele, e cada um vê o que fez. */
export const quemVeOChecklist = (uid: string, postoId: unknown): string[] => [
  uid,
  ...(typeof postoId === 'string' && postoId ? [postoId] : []),
]

/** O desenho da assinatura de uma execução. */
export interface AssinaturaDoChecklist {
  id: string
  dataUrl: string
  visivelA?: string[]
  postoId: string | null
  clienteId: string | null
}

export interface PresencaNoLocal {
  situacao: 'conferido' | 'nao-confere' | 'aguardando' | 'sem-leitura'
  motivo: string
  em: string | null
}

/**
 * The reading side of ItemDaExecucao: nulls become empty text or the default area, and the old
 * single photo is merged into fotos.
 */
export interface ItemLido {
  itemId: string
  nome: string
  secao: string
  tipo: TipoDoItem
  resultado: ResultadoDoItem
  valor: string
  obs: string
  fotos: string[]
  videos: string[]
  critico: boolean
  peso: number
}

export interface ExecucaoLida {
  id: string
  checklistId: string
  checklistNome: string
  funcionarioNome: string
  data: string
  em: string
  inicioEm: string | null
  postoNome: string
  clienteNome: string
  observacoes: string
  geo: { lat: number; lng: number } | null
  itens: ItemLido[]
  assinatura: { nome: string; dataUrl: string; em: string } | null
  meta: number | null
  presenca: PresencaNoLocal | null
}

interface Contagem {
  pct: number | null
  conformes: number
  naoConformes: number
  na: number
  informados: number
}

export interface NotaDaSecao extends Contagem {
  secao: string
}

export interface NotaDoChecklist extends Contagem {
  /**
   * Weight earned by conforming items, out of the weight of conforming and failing ones together.
   */
  pontos: number
  total: number
  /**
   * Counts every item passed in, including those that do not apply or only inform.
   */
  respondidos: number
  /** Os nomes dos itens críticos que falharam. */
  criticosFalhos: string[]
  reprovado: boolean
  porSecao: NotaDaSecao[]
}

export interface FaixaDaNota {
  faixa: 'excelente' | 'boa' | 'atencao' | 'critica' | 'sem-nota'
  nome: string
  cor: string
}

export interface PendenciaDoPreenchimento {
  /** Ausente no que é do checklist inteiro. */
  itemId?: string
  texto: string
}

/**
 * Thousands need groups of exactly three digits after a first group that does not start with zero.
 * "1.200" matches; "0.125" and "1.20,5" do not. Both the hyphen and the true minus sign are
 * accepted.
 */
const COM_MILHARES = /^[-−]?[1-9]\d{0,2}(\.\d{3})+(,\d+)?$/

/** "-18,5", "37.2" ou "1.200" num campo; nulo para o que não é um número. */
export const numeroDoCampo = (digitado: unknown): number | null => {
  const escrito = String(digitado ?? '').trim()
  // Dots go only when they are proven separators: "1.200,5" becomes "1200,5" and then 1200.5,
  // while "37.2" keeps its dot as the decimal mark.
  const semMilhares = COM_MILHARES.test(escrito) ? escrito.replaceAll('.', '') : escrito
  return /^[-−]?\d+([.,]\d+)?$/.test(semMilhares) ? Number(semMilhares.replace('−', '-').replace(',', '.')) : null
}

// Modelos

const OPCOES_PADRAO: readonly OpcaoDoItem[] = [
  { texto: 'Em ordem', boa: true },
  { texto: 'Com problema', boa: false },
]

/**
 * An option is good unless boa is exactly false. Blank texts go before the cut, so they do not use
 * up places.
 */
function lerOpcoes(valor: unknown): OpcaoDoItem[] {
  const opcoes = comoLista(valor)
    .map(comoMapa)
    .map(({ texto: escrito, boa }) => ({ texto: texto(escrito, 80), boa: boa !== false }))
    .filter(opcao => opcao.texto.trim())
    .slice(0, MAXIMO_DE_OPCOES)
  // Copies the defaults, so a caller that edits the result cannot alter the shared constant.
  return opcoes.length ? opcoes : OPCOES_PADRAO.map(opcao => ({ ...opcao }))
}

const lerPeso = (valor: unknown): number => Math.min(5, Math.max(1, Math.round(numero(valor) ?? 1)))

/** Uma percentagem inteira de 1 a 100; nula quando não há meta. */
function lerMeta(valor: unknown): number | null {
  const lida = numero(valor)
  // The rounding comes before the limits, so 0.4 becomes 0 and then 1, and 250 becomes 100.
  return lida === null ? null : Math.min(100, Math.max(1, Math.round(lida)))
}

/**
 * A photo item always requires its photo. Without a valid stored rule, a known type asks for one
 * on failure, while an item of unknown type asks for none, so unreadable items do not start
 * blocking the submission.
 */
function lerRegraDaFoto(valor: unknown, tipo: TipoDoItem, tipoConhecido: boolean): RegraDaFoto {
  if (tipo === 'foto') return 'sempre'
  return umDe(valor, REGRAS_DA_FOTO, tipoConhecido ? 'se-nao-conforme' : 'opcional')
}

/**
 * Flags default in different directions: obrigatorio and permiteNA hold unless stored as false,
 * critico only when stored as true. Range, unit and options are emptied for types that do not use
 * them. An item without an id gets one from its position, so moving such an item changes its id.
 */
export function lerItem(item: unknown, posicao = 0): ItemDoChecklist {
  const cru = comoMapa(item)
  const conhecido = umDe(cru.tipo, TIPOS, null)
  const tipo = conhecido ?? 'conforme'
  const deNumero = tipo === 'numero'
  return {
    id: texto(cru.id, 60) || `it-${posicao}`,
    nome: texto(cru.nome, 200) || `Item ${posicao + 1}`,
    tipo,
    secao: texto(cru.secao, 80),
    ajuda: texto(cru.ajuda, 300),
    obrigatorio: tipo === 'foto' || cru.obrigatorio !== false,
    critico: cru.critico === true,
    peso: lerPeso(cru.peso),
    foto: lerRegraDaFoto(cru.foto, tipo, conhecido !== null),
    permiteNA: tipo !== 'texto' && tipo !== 'foto' && cru.permiteNA !== false,
    respostaBoa: cru.respostaBoa === 'nao' ? 'nao' : 'sim',
    min: deNumero ? numero(cru.min) : null,
    max: deNumero ? numero(cru.max) : null,
    unidade: deNumero ? texto(cru.unidade, 20) : '',
    opcoes: tipo === 'escolha' ? lerOpcoes(cru.opcoes) : [],
  }
}

/**
 * A Set keeps the order of first appearance, which becomes the order of the areas on screen and in
 * the score.
 */
const semRepetir = (nomes: readonly string[]): string[] => [...new Set(nomes)]

const secoesDos = (itens: readonly ItemDoChecklist[]): string[] =>
  semRepetir(itens.map(({ secao }) => secao || SECAO_PADRAO))

export function lerModelo(modelo: unknown, id = ''): ModeloLido {
  const cru = comoMapa(modelo)
  const vistos = new Set<string>()
  const itens = comoLista(cru.itens).map((item, posicao) => {
    const lido = lerItem(item, posicao)
    // Dois itens com o mesmo id dividiriam a mesma resposta.
    const unico = vistos.has(lido.id) ? { ...lido, id: `${lido.id}-${posicao}` } : lido
    // Records the final id, suffix included, so later items are compared with the ids already
    // given out.
    vistos.add(unico.id)
    return unico
  })
  return {
    id: texto(cru.id, 80) || id,
    nome: texto(cru.nome, 200),
    itens,
    secoes: secoesDos(itens),
    meta: lerMeta(cru.meta),
    enviarAoCliente: cru.enviarAoCliente === true,
    exigirAssinatura: cru.exigirAssinatura === true,
    exigirQr: cru.exigirQr === true,
  }
}

/**
 * A bullet, or a number followed by a dot or parenthesis. The lookahead refuses a digit right
 * after it, so "2. Rádio" loses its number and "1.5 m livres" stays whole.
 */
const MARCADOR = /^(?:[-•*]|\d+[.)](?!\d))\s*/

/** Os itens de uma lista colada: "Portaria:" abre uma área, "!" marca o item crítico. */
export function itensDoTexto(colado: string): Partial<ItemDoChecklist>[] {
  const itens: Partial<ItemDoChecklist>[] = []
  let secao = ''
  for (const linha of colado.split(/\r?\n/).map(crua => crua.trim())) {
    // 80 characters plus the colon, the same 80 that lerItem keeps of an area name. A longer line
    // ending in a colon is treated as an item.
    if (linha.endsWith(':') && linha.length <= 81) {
      secao = linha.slice(0, -1).trim()
      continue
    }
    const critico = linha.startsWith('!')
    // The "!" has to go first, because the marker is matched only at the start: "!1) Extintor"
    // becomes "1) Extintor" and then "Extintor".
    const nome = linha.replace(/^!\s*/, '').replace(MARCADOR, '').slice(0, 200)
    if (!nome) continue
    // Numbered by items kept, so headings and blank lines leave no gaps in the ids.
    itens.push({ id: `it-${itens.length + 1}`, nome, tipo: 'conforme', secao, critico, foto: 'se-nao-conforme' })
  }
  return itens
}

// Preenchimento

const foraDaFaixa = ({ min, max }: ItemDoChecklist, valor: number): boolean =>
  (min !== null && valor < min) || (max !== null && valor > max)

const conformeSe = (bom: boolean): ResultadoDoItem => (bom ? 'conforme' : 'nao-conforme')

/**
 * O modelo de agora, para quem volta ao que deixou a meio: o que já respondeu num item que entretanto se tirou dele, ou passou a
 * perguntar outra coisa, continua lá como era, com as fotos, e vai com o resto.
 */
export function comOsRespondidos(
  modelo: ModeloLido,
  vistos: readonly ItemDoChecklist[],
  respostas: Respostas,
): ModeloLido {
  const respondido = (item: ItemDoChecklist) => !!resultadoDoItem(item, respostas[item.id])
  const deAgora = mapaPorId(modelo.itens)
  // The same type is not enough: the old answer must still be valid for the current item. If the
  // chosen option was removed from an "escolha", this is false and the old version of the item is
  // brought back.
  const perguntaOMesmo = (item: ItemDoChecklist) => {
    const agora = deAgora.get(item.id)
    return agora?.tipo === item.tipo && respondido(agora)
  }
  // Restored items are made optional and ask for no photo, so a question no longer in the model
  // does not demand one. A failed critical item still needs its note.
  const comoEram = mapaPorId(
    vistos
      .filter(item => respondido(item) && !perguntaOMesmo(item))
      .map((item): ItemDoChecklist => ({ ...item, obrigatorio: false, foto: 'opcional' })),
  )
  // In a Map a repeated key keeps its original place but takes the new value: a changed question
  // reverts where it stands, and a removed one goes to the end.
  const itens = [...new Map([...deAgora, ...comoEram]).values()]
  return { ...modelo, itens, secoes: secoesDos(itens) }
}

/** Nulo enquanto não há resposta que valha. */
export function resultadoDoItem(item: ItemDoChecklist, resposta?: RespostaDoItem): ResultadoDoItem | null {
  if (!resposta) return null
  const { marca, valor, fotos } = resposta
  // Checked before the type, so it wins over any value also present. Where the item forbids it,
  // the answer is judged by its type as usual.
  if (marca === 'na' && item.permiteNA) return 'na'
  switch (item.tipo) {
    case 'conforme':
      return marca === 'conforme' || marca === 'nao-conforme' ? marca : null
    case 'simnao':
      return valor === 'sim' || valor === 'nao' ? conformeSe(valor === item.respostaBoa) : null
    case 'numero': {
      const lido = numero(valor)
      // Compares with null instead of testing for falsiness, so a reading of 0 is a valid answer.
      if (lido === null) return null
      // Without limits there is nothing to pass or fail. With a range of 10 to 30, 30 conforms and
      // 37 does not.
      return item.min === null && item.max === null ? 'informado' : conformeSe(!foraDaFaixa(item, lido))
    }
    case 'escolha': {
      // Matched by its text, so renaming an option leaves earlier answers to it without a result.
      const escolhida = item.opcoes.find(opcao => opcao.texto === valor)
      return escolhida ? conformeSe(escolhida.boa) : null
    }
    case 'texto':
      return typeof valor === 'string' && valor.trim() ? 'informado' : null
    case 'foto':
      return fotos?.length ? 'informado' : null
  }
}

/** O que não se aplica não tem o que fotografar. */
export const fotoExigida = ({ foto }: ItemDoChecklist, resultado: ResultadoDoItem | null): boolean =>
  (foto === 'sempre' && resultado !== 'na') || (foto === 'se-nao-conforme' && resultado === 'nao-conforme')

/**
 * An unanswered item yields at most one request; photo and note are asked for only once there is a
 * result. An optional item that was answered owes them as well.
 */
function pendenciaDoItem(item: ItemDoChecklist, resposta?: RespostaDoItem): string[] {
  const resultado = resultadoDoItem(item, resposta)
  if (!resultado) return item.obrigatorio ? [`Responda: ${item.nome}`] : []
  const semFoto = fotoExigida(item, resultado) && !resposta?.fotos?.length
  // Blank space does not count as a note.
  const semNota = item.critico && resultado === 'nao-conforme' && !resposta?.obs?.trim()
  return [
    ...(semFoto ? [`Tire a foto de: ${item.nome}`] : []),
    ...(semNota ? [`Item crítico: escreva o que foi feito em "${item.nome}"`] : []),
  ]
}

/** O que ainda impede o envio, na ordem do modelo. */
export function pendenciasDoPreenchimento(
  modelo: ModeloLido,
  respostas: Respostas,
  { assinado }: { assinado: boolean },
): PendenciaDoPreenchimento[] {
  const dosItens = modelo.itens.flatMap(item =>
    pendenciaDoItem(item, respostas[item.id]).map(frase => ({ itemId: item.id, texto: frase })),
  )
  // The signature has no itemId, since it belongs to the whole checklist and not to one question.
  return modelo.exigirAssinatura && !assinado ? [...dosItens, { texto: 'Falta a sua assinatura no fim.' }] : dosItens
}

/**
 * Called only for answers that already have a result other than "na", so a "simnao" value that is
 * not "sim" must be "nao". For "conforme" and "foto" the result and the photos say everything, and
 * the text stays empty.
 */
function valorDaResposta({ tipo, unidade }: ItemDoChecklist, { valor }: RespostaDoItem): string {
  if (tipo === 'simnao') return valor === 'sim' ? 'Sim' : 'Não'
  if (tipo === 'numero') return [Number(valor).toLocaleString('pt-BR'), unidade].filter(Boolean).join(' ')
  return tipo === 'conforme' || tipo === 'foto' ? '' : String(valor ?? '').trim()
}

export const respostasDoChecklist = ({ itens }: Pick<ModeloLido, 'itens'>, respostas: Respostas): ItemDaExecucao[] =>
  itens.flatMap(item => {
    const resposta = respostas[item.id]
    const resultado = resultadoDoItem(item, resposta)
    // Skips unanswered items without complaint; pendenciasDoPreenchimento is what reports the
    // mandatory ones.
    if (!resposta || !resultado) return []
    return {
      itemId: item.id,
      nome: item.nome,
      secao: item.secao || null,
      tipo: item.tipo,
      resultado,
      ok: resultado !== 'nao-conforme',
      valor: (resultado !== 'na' && valorDaResposta(item, resposta).slice(0, 500)) || null,
      obs: resposta.obs?.trim().slice(0, 1_000) || null,
      fotos: (resposta.fotos ?? []).slice(0, MAXIMO_DE_FOTOS_POR_ITEM),
      fotoUrl: null,
      videos: (resposta.videos ?? []).slice(0, MAXIMO_DE_VIDEOS_POR_ITEM),
      critico: item.critico,
      peso: item.peso,
    }
  })

// Notas

type ItemComNota = Pick<ItemDaExecucao, 'resultado' | 'nome' | 'secao' | 'peso' | 'critico'>

/**
 * A function rather than a constant, because contar changes the counter and each area needs its
 * own.
 */
const contadorVazio = () => ({ pontos: 0, total: 0, conformes: 0, naoConformes: 0, na: 0, informados: 0 })
type Contador = ReturnType<typeof contadorVazio>

/**
 * Only passes and failures touch the points, so "na" and "informado" neither raise nor lower the
 * percentage. A pass of weight 3 and a failure of weight 1 leave 3 points out of 4.
 */
function contar(contador: Contador, { resultado, peso }: ItemComNota): void {
  if (resultado === 'na') contador.na++
  else if (resultado === 'conforme') {
    contador.conformes++
    contador.pontos += peso
    contador.total += peso
  } else if (resultado === 'nao-conforme') {
    contador.naoConformes++
    contador.total += peso
  } else contador.informados++
}

/** Sem os pontos: um por um, porque um mês de relatórios passa aqui milhões de vezes. */
const contagemDe = ({ pontos, total, conformes, naoConformes, na, informados }: Contador): Contagem => ({
  pct: porcentagem(pontos, total),
  conformes,
  naoConformes,
  na,
  informados,
})

export function calcularNota(itens: readonly ItemComNota[], secoes: readonly string[] = []): NotaDoChecklist {
  const geral = contadorVazio()
  // Seeding the areas fixes their order to that of the model; an area found only in the items
  // joins at the end.
  const porSecao = new Map(secoes.map(secao => [secao, contadorVazio()]))
  const criticosFalhos: string[] = []
  for (const item of itens) {
    const secao = item.secao || SECAO_PADRAO
    const daSecao = porSecao.get(secao) ?? contadorVazio()
    porSecao.set(secao, daSecao)
    contar(geral, item)
    contar(daSecao, item)
    // Kept apart from the points: one critical failure fails the checklist however high the
    // percentage.
    if (item.critico && item.resultado === 'nao-conforme') criticosFalhos.push(item.nome)
  }
  const secoesContadas: NotaDaSecao[] = []
  for (const [secao, contador] of porSecao) {
    const contagem = contagemDe(contador)
    const { conformes, naoConformes, na, informados } = contagem
    // Areas without a single answer are dropped instead of appearing with an empty score.
    if (conformes + naoConformes + na + informados) secoesContadas.push({ secao, ...contagem })
  }
  return {
    ...contagemDe(geral),
    pontos: geral.pontos,
    total: geral.total,
    respondidos: itens.length,
    criticosFalhos,
    reprovado: criticosFalhos.length > 0,
    porSecao: secoesContadas,
  }
}

/**
 * Scores the answers as they would be stored, so the score seen while filling in follows the same
 * rules as the saved one.
 */
export const notaDoPreenchimento = (modelo: ModeloLido, respostas: Respostas): NotaDoChecklist =>
  calcularNota(respostasDoChecklist(modelo, respostas), modelo.secoes)

/**
 * No list of areas is passed, so they appear in the order of the stored items.
 */
export const notaDaExecucao = ({ itens }: Pick<ExecucaoLida, 'itens'>): NotaDoChecklist => calcularNota(itens)

export function faixaDaNota(
  { pct, reprovado }: Pick<NotaDoChecklist, 'pct' | 'reprovado'>,
  meta: number | null = null,
): FaixaDaNota {
  const alvo = meta ?? META_PADRAO
  // Comes before the percentage checks, so a critical failure shows as such even at 99% or with no
  // percentage at all.
  if (reprovado) return { faixa: 'critica', nome: 'Reprovado por item crítico', cor: '#b91c1c' }
  if (pct === null) return { faixa: 'sem-nota', nome: 'Registro informativo', cor: '#475569' }
  // The higher of the two bars applies: with a goal of 98, a 97 is not excellent and falls below
  // the goal.
  if (pct >= Math.max(alvo, PISO_DO_EXCELENTE)) return { faixa: 'excelente', nome: 'Excelente', cor: '#047857' }
  // The wording speaks of a goal only when one was set; under the default of 90 the same band is
  // just "Bom".
  if (pct >= alvo) return { faixa: 'boa', nome: meta === null ? 'Bom' : 'Dentro da meta', cor: '#059669' }
  if (pct >= alvo - FAIXA_DE_ATENCAO)
    return { faixa: 'atencao', nome: meta === null ? 'Pede atenção' : 'Abaixo da meta', cor: '#b45309' }
  return { faixa: 'critica', nome: 'Crítico', cor: '#b91c1c' }
}

/**
 * One failed item is enough, critical or not; items that do not apply do not count.
 */
export const statusDaExecucao = ({ naoConformes }: Pick<NotaDoChecklist, 'naoConformes'>): StatusDaExecucao =>
  naoConformes ? 'com_pendencias' : 'concluido'

// Execuções guardadas

export const caminhosDe = (valor: unknown): string[] =>
  comoLista(valor).filter((caminho): caminho is string => typeof caminho === 'string' && caminho !== '')

/**
 * Records without a valid resultado fall back to ok, and only an explicit false counts as a
 * failure.
 */
function lerResultado({ resultado, ok }: Record<string, unknown>): ResultadoDoItem {
  return umDe(resultado, RESULTADOS, conformeSe(ok !== false))
}

function fotosDoItem({ fotos, fotoUrl }: Record<string, unknown>): string[] {
  const daLista = caminhosDe(fotos)
  // Older records may hold the same photo in both fields, so it is added only when the list lacks
  // it, and then at the front.
  return typeof fotoUrl === 'string' && fotoUrl && !daLista.includes(fotoUrl) ? [fotoUrl, ...daLista] : daLista
}

/**
 * Follows the same defaults as lerItem, except that a missing area becomes SECAO_PADRAO at once
 * and a missing photo list stays empty.
 */
function lerItemDaExecucao(item: unknown, posicao: number): ItemLido {
  const cru = comoMapa(item)
  return {
    itemId: texto(cru.itemId, 60) || `it-${posicao}`,
    nome: texto(cru.nome, 200) || `Item ${posicao + 1}`,
    secao: texto(cru.secao, 80) || SECAO_PADRAO,
    tipo: umDe(cru.tipo, TIPOS, 'conforme'),
    resultado: lerResultado(cru),
    valor: texto(cru.valor, 500),
    obs: texto(cru.obs, 1_000),
    fotos: fotosDoItem(cru),
    videos: caminhosDe(cru.videos).slice(0, MAXIMO_DE_VIDEOS_POR_ITEM),
    critico: cru.critico === true,
    peso: lerPeso(cru.peso),
  }
}

function lerGeo(valor: unknown): ExecucaoLida['geo'] {
  const { lat, lng } = comoMapa(valor)
  // Both coordinates must be readable; half a position is discarded.
  return numero(lat) === null || numero(lng) === null ? null : { lat: lat as number, lng: lng as number }
}

function lerAssinatura(valor: unknown): ExecucaoLida['assinatura'] {
  const { nome, dataUrl, em } = comoMapa(valor)
  // A signature counts only with its image. Stored executions keep the drawing elsewhere, so
  // without comAssinatura first this gives null.
  if (typeof dataUrl !== 'string' || !dataUrl.startsWith('data:image/')) return null
  return { nome: texto(nome, 120), dataUrl, em: texto(em, 40) }
}

/** O que prova, ou não, que a pessoa estava no local; nulo quando o checklist não pedia a placa. */
export function presencaNoLocal(execucao: unknown): PresencaNoLocal | null {
  const { qrConferencia, qrLido, qrMotivo } = comoMapa(execucao)
  const leitura = comoMapa(qrLido)
  const em = texto(leitura.em, 40) || null
  // The verdict is considered first, so once it exists neither the reading nor the reason changes
  // the situation.
  const conferencia = umDe(qrConferencia, ['conferido', 'nao-confere'], null)
  if (conferencia) return { situacao: conferencia, motivo: '', em }
  // One character is enough to know that something was read. With no verdict yet, the reading is
  // waiting to be checked.
  if (texto(leitura.texto, 1)) return { situacao: 'aguardando', motivo: '', em }
  const motivo = texto(qrMotivo, 300)
  // Nothing was read, so there is no time to report, only the reason given.
  return motivo ? { situacao: 'sem-leitura', motivo, em: null } : null
}

/**
 * Accepts any input: a value that is not an execution gives one with no items and empty texts. The
 * id stored in the record wins over the one passed in.
 */
export function lerExecucao(execucao: unknown, id = ''): ExecucaoLida {
  const cru = comoMapa(execucao)
  return {
    id: texto(cru.id, 80) || id,
    checklistId: texto(cru.checklistId, 80),
    checklistNome: texto(cru.checklistNome, 200) || 'Checklist',
    funcionarioNome: texto(cru.funcionarioNome, 120),
    data: texto(cru.data, 10),
    em: texto(cru.em, 40) || paraISO(cru.em),
    inicioEm: texto(cru.inicioEm, 40) || null,
    postoNome: texto(cru.postoNome, 160),
    clienteNome: texto(cru.clienteNome, 160),
    observacoes: texto(cru.observacoes, 2_000),
    geo: lerGeo(cru.geo),
    itens: comoLista(cru.respostas).map(lerItemDaExecucao),
    assinatura: lerAssinatura(cru.assinatura),
    meta: inteiroEntre(cru.meta, 1, 100),
    presenca: presencaNoLocal(cru),
  }
}

/** A execução com o desenho da assinatura, que mora noutro registro. */
export const comAssinatura = (execucao: unknown, assinatura: unknown): unknown => {
  const { assinatura: quem, ...resto } = comoMapa(execucao)
  const { dataUrl } = comoMapa(assinatura)
  // Name and time come from the execution, and only the image comes from the other record. Without
  // an image the signature passes through unchanged, and lerAssinatura then reads it as null.
  return { ...resto, assinatura: dataUrl ? { ...comoMapa(quem), dataUrl } : quem }
}

/**
 * A type that does not mention mp4 counts as webm; parameters such as the codec do not get in the
 * way.
 */
export const extensaoDoVideo = (tipo: string): 'mp4' | 'webm' => (/mp4/i.test(tipo) ? 'mp4' : 'webm')
