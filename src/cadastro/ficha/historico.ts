/*
 * Turns the raw changes of a history record into what a person reads: labels, before and after
 * texts, a summary line, an author and a day heading. lerRegistroDaFicha splits the changes with
 * ehInterna, reads each one through lerMudanca and textoDoValorDaFicha, and leaves the summary to
 * resumir. textoDoValorDaFicha picks a writer by the field's format and falls back to textoLivre,
 * which judges the text by its shape. Values arrive as strings, with lists and objects as JSON
 * that may be cut short, so parsing has to tolerate broken text.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { CONTA_BANCARIA, type FormatoDoCampo, type RotuloDoCampo } from '../camposDaFicha'
import { rotuloDoCodigo } from '../dominios'
import type { MudancaDaFicha, RegistroDaFicha } from './registroDoHistorico'
import { lugarDoCampo, rotuloDoCampoDaFicha } from './rotulosDoHistorico'

/** O nome, ou nada enquanto carrega; nulo quando já não existe, e falso quando quem lê não o pode saber. */
type NomePeloId = (id: string) => string | null | undefined | false

/**
 * podeVerSalario is consulted in three places: the dinheiro format, list summaries and object
 * summaries. Code that prints amounts elsewhere has to check it itself.
 */
export interface ContextoDoHistorico {
  podeVerSalario: boolean
  nomeDaEmpresa?: NomePeloId
  nomeDoPerfil?: NomePeloId
}

export interface ItemDoHistorico {
  campo: string
  rotulo: string
  secao: string
  formato: FormatoDoCampo
  acao: 'incluiu' | 'tirou' | 'trocou'
  de: string
  para: string
  bancario: boolean
  /** Os endereços, nas fotos e nos arquivos. */
  imagemDe?: string
  imagemPara?: string
}

const OCULTO = '(valor oculto)'
/** Os arquivos do próprio sistema podem ter só o caminho. */
const ehEndereco = (texto: string): boolean => /^(https?:\/\/|\/api\/arquivos\/)/.test(texto)

/**
 * Broken JSON gives undefined instead of throwing, and a value that isn't a string passes through
 * unparsed. Callers test the shape of the result.
 */
function lerJson(texto: unknown): unknown {
  if (typeof texto !== 'string') return texto
  try {
    return JSON.parse(texto)
  } catch {
    return undefined
  }
}

type Item = Record<string, unknown>
type TextoDoItem = (item: Item, comValores: boolean) => string

/**
 * texto describes one item and may return an empty string, which leaves that item to the count;
 * final adds a closing part worked out from the whole list.
 */
interface ResumoDaLista {
  unidade: readonly [um: string, varios: string]
  texto?: TextoDoItem
  final?: (itens: readonly Item[]) => string
}

const reais = (valor: unknown): string => formatarCentavos(Number(valor) || 0)
const BILHETES: Readonly<Record<string, string>> = { riocard: 'Riocard Mais', jae: 'Jaé' }
const GARANTIAS: Readonly<Record<string, string>> = {
  gestante: 'Gestante',
  cipa: 'CIPA',
  sindical: 'Dirigente sindical',
}

/**
 * Only the last four digits are shown: 123456789 becomes "nº ···6789". The name falls from
 * operadoraNome to the known codes, then to "Cartão".
 */
function textoDoCartao({ operadoraNome, operadora, sistema, numero, inativo }: Item): string {
  const nome = operadoraNome || BILHETES[String(operadora ?? sistema ?? '')] || 'Cartão'
  return `${nome}${numero ? ` nº ···${String(numero).slice(-4)}` : ''}${inativo ? ' (inativo)' : ''}`
}

/**
 * Sums fare times daily trips in centavos, so 470 × 2 is 940. Missing or unreadable numbers count
 * as zero, and a zero total adds nothing.
 */
function totalDasConducoes(trechos: readonly Item[]): string {
  const total = trechos.reduce(
    (soma, { tarifaCentavos, viagensDia }) => soma + (Number(tarifaCentavos) || 0) * (Number(viagensDia) || 0),
    0,
  )
  return total > 0 ? ` · ${reais(total)} por dia` : ''
}

const LISTAS: Readonly<Record<string, ResumoDaLista>> = {
  'valeTransporte.cartoes': { unidade: ['cartão', 'cartões'], texto: textoDoCartao },
  'valeTransporte.trechos': {
    unidade: ['condução', 'conduções'],
    texto: ({ descricao }) => String(descricao ?? '').split(' — ')[0]!,
    final: totalDasConducoes,
  },
  'valeTransporte.rotasPorPosto': { unidade: ['rota de outro posto', 'rotas de outros postos'] },
  juntouFichas: { unidade: ['ficha', 'fichas'] },
  filhosSalarioFamilia: { unidade: ['filho', 'filhos'] },
  descontosRecorrentes: {
    unidade: ['desconto', 'descontos'],
    texto: ({ descricao, valorCentavos, ativo }, comValores) =>
      descricao
        ? `${descricao}${comValores && Number(valorCentavos) > 0 ? ` (${reais(valorCentavos)})` : ''}${ativo === false ? ' — encerrado' : ''}`
        : '',
  },
  'esocial.dependentes': { unidade: ['dependente', 'dependentes'], texto: ({ nome }) => String(nome ?? '') },
  estabilidades: {
    unidade: ['estabilidade', 'estabilidades'],
    texto: ({ tipo }) => GARANTIAS[String(tipo ?? '')] ?? '',
  },
}
const OUTRA_LISTA: ResumoDaLista = { unidade: ['item', 'itens'] }
const ITENS_A_VISTA = 3

/** Nulo quando o valor não é uma lista. Sem `comValores`, nenhum dinheiro aparece no resumo. */
export function resumoDaLista(campo: string, valor: unknown, comValores = true): string | null {
  const itens = lerJson(valor)
  if (!Array.isArray(itens)) return null
  if (!itens.length) return 'nenhum'
  // hasOwn keeps a field named like an inherited member, such as "constructor", from being taken
  // for a configured list.
  const { unidade, texto, final } = Object.hasOwn(LISTAS, campo) ? LISTAS[campo]! : OUTRA_LISTA
  const registros = itens.map((item): Item => comoMapa(item))
  const textos = texto ? registros.map(item => texto(item, comValores).trim()).filter(Boolean) : []
  // Counts every item not shown, including those without text: five items with two texts show both
  // and "e mais 3".
  const mais = itens.length - Math.min(textos.length, ITENS_A_VISTA)
  const resumo = textos.length
    ? textos.slice(0, ITENS_A_VISTA).join('; ') + (mais > 0 ? ` e mais ${mais}` : '')
    : pluralizar(itens.length, ...unidade)
  return resumo + ((comValores && final?.(registros)) || '')
}

function resumoDoObjeto(campo: string, texto: string, contexto: ContextoDoHistorico): string {
  const objeto = lerJson(texto)
  if (typeof objeto !== 'object' || objeto === null) return 'dados alterados'
  const partes = Object.entries(objeto).flatMap(([nome, valor]) => {
    // Nested objects and empty values are skipped. Keys ending in Centavos are treated as money
    // and dropped for readers who may not see salaries.
    const vazio = valor === null || valor === '' || typeof valor === 'object'
    if (vazio || (!contexto.podeVerSalario && /Centavos$/.test(nome))) return []
    const { rotulo } = rotuloDoCampoDaFicha(`${campo}.${nome}`)
    // The label may carry its group in front; only the part after the last " · " is kept, so the
    // object reads "motivo: acordo".
    return [`${rotulo.split(' · ').at(-1)}: ${/Centavos$/.test(nome) ? reais(valor) : valor}`]
  })
  return partes.slice(0, ITENS_A_VISTA).join('; ') || 'dados alterados'
}

const FORMA_DO_INSTANTE = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}/

function textoLivre(campo: string, texto: string, contexto: ContextoDoHistorico): string {
  // An opening bracket or brace is tried as a list first. A null from resumoDaLista means it isn't
  // one or can't be parsed, and resumoDoObjeto then ends in "dados alterados" if it finds no
  // object either.
  if (texto.startsWith('[') || texto.startsWith('{'))
    return resumoDaLista(campo, texto, contexto.podeVerSalario) ?? resumoDoObjeto(campo, texto, contexto)
  if (ehEndereco(texto)) return 'arquivo'
  // Um dia solto não é um instante: lido como meia-noite de Londres, apareceria na véspera.
  if (ehDiaIso(texto)) return diaBr(texto)
  return FORMA_DO_INSTANTE.test(texto) ? dataHoraBr(texto) : texto
}

function nomeDe(buscar: NomePeloId | undefined, id: string, coisa: 'empresa' | 'perfil'): string {
  // A missing lookup function counts as false: the name can't be told. That differs from null, a
  // record that no longer exists, and from undefined, still loading.
  const nome = buscar ? buscar(id) : false
  if (nome === false) return `${coisa} (nome indisponível)`
  return nome === undefined ? 'carregando…' : (nome ?? `${coisa} que não existe mais`)
}

const ADICIONAIS: Readonly<Record<string, string>> = {
  insalubridade: 'Insalubridade',
  periculosidade: 'Periculosidade',
}

type Escrever = (
  valor: string,
  partes: { campo: string; rotulo: RotuloDoCampo; contexto: ContextoDoHistorico },
) => string

/**
 * A format without an entry here, such as texto, goes on to textoLivre. simnao, marca and empty
 * values are settled before this table is read, so its writers get a non-empty string.
 */
const FORMATOS: Partial<Record<FormatoDoCampo, Escrever>> = {
  data: valor => diaBr(valor) || valor,
  instante: valor => dataHoraBr(valor),
  cpf: valor => formatarCpf(valor),
  cnpj: valor => (valor.replace(/\D/g, '').length === 14 ? formatarCnpj(valor) : valor),
  dinheiro: (valor, { contexto }) =>
    contexto.podeVerSalario ? (Number.isFinite(Number(valor)) ? formatarCentavos(Number(valor)) : valor) : OCULTO,
  empresa: (valor, { contexto }) => nomeDe(contexto.nomeDaEmpresa, valor, 'empresa'),
  perfil: (valor, { contexto }) => nomeDe(contexto.nomeDoPerfil, valor, 'perfil'),
  dominio: (valor, { rotulo }) => rotuloDoCodigo(rotulo.dominio ?? [], valor),
  pct: valor => `${valor.replace('.', ',')}%`,
  minutos: valor => `${valor} min`,
  dias: valor => `${valor} ${valor === '1' ? 'dia' : 'dias'}`,
  adicional: valor => ADICIONAIS[valor] ?? valor,
  foto: () => 'foto',
  arquivo: () => 'arquivo',
  lista: (valor, { campo, contexto }) =>
    resumoDaLista(campo, valor, contexto.podeVerSalario) ?? 'lista alterada (grande demais para mostrar aqui)',
}

export function textoDoValorDaFicha(campo: string, valor: string, contexto: ContextoDoHistorico): string {
  const rotulo = rotuloDoCampoDaFicha(campo)
  const { formato } = rotulo
  // These two formats come before the empty check because for them empty is an answer: it reads
  // "Não", not a dash.
  if (formato === 'simnao') return valor === 'sim' ? 'Sim' : 'Não'
  if (formato === 'marca') return valor ? 'Sim' : 'Não'
  if (!valor) return '—'
  return FORMATOS[formato]?.(valor, { campo, rotulo, contexto }) ?? textoLivre(campo, valor, contexto)
}

/**
 * A change is internal when the reader would see no difference: "" to "nao" is still no, and a
 * marca that stays filled is still yes. The route's stretches also step aside when rotaResumo
 * changed in the same record, so one new route isn't told twice.
 */
function ehInterna({ campo, de, para }: MudancaDaFicha, formato: FormatoDoCampo, todas: readonly MudancaDaFicha[]) {
  if (formato === 'oculto') return true
  if (formato === 'simnao') return (de === 'sim') === (para === 'sim')
  if (formato === 'marca') return !de === !para
  if (campo === 'valeTransporte.trechos' && todas.some(m => m.campo === 'valeTransporte.rotaResumo')) return true
  return !de && !para
}

type Mudancas = Pick<RegistroDaFicha, 'tipo' | 'mudancas'>

function lerMudanca(
  { campo, de, para }: MudancaDaFicha,
  { tipo }: Mudancas,
  contexto: ContextoDoHistorico,
): ItemDoHistorico {
  const { rotulo, secao, formato } = rotuloDoCampoDaFicha(campo)
  const [antes, depois] = [de, para].map(valor => textoDoValorDaFicha(campo, valor, contexto)) as [string, string]
  const comArquivo = formato === 'foto' || formato === 'arquivo'
  // acao is decided on the raw values, since the texts turn empty into a dash. When both sides are
  // hidden they would read alike, so para says that the value changed.
  return {
    campo,
    rotulo,
    secao,
    formato,
    acao: tipo === 'cadastrou' || (!de && para) ? 'incluiu' : de && !para ? 'tirou' : 'trocou',
    de: antes,
    para: antes === OCULTO && depois === OCULTO ? '(valor oculto — alterado)' : depois,
    bancario: CONTA_BANCARIA.includes(campo),
    // Só endereços da web viram link: o registro guarda o que foi escrito no campo.
    ...(comArquivo && ehEndereco(de) && { imagemDe: de }),
    ...(comArquivo && ehEndereco(para) && { imagemPara: para }),
  }
}

const VERBOS: Record<ItemDoHistorico['acao'], string> = { incluiu: 'Incluiu', tirou: 'Tirou', trocou: 'Alterou' }
const DA_FOTO: Record<ItemDoHistorico['acao'], string> = {
  incluiu: 'Colocou a foto',
  tirou: 'Tirou a foto',
  trocou: 'Trocou a foto',
}

/**
 * Internal changes matter only when nothing visible is left. With four visible changes, three
 * labels are named and "e mais 1" closes the line.
 */
function resumir({ tipo }: Mudancas, itens: readonly ItemDoHistorico[], internos: number): string {
  if (tipo === 'cadastrou') return 'Cadastrou a ficha'
  if (tipo === 'apagou') return 'Apagou a ficha'
  const [unico, ...outros] = itens
  if (!unico) return internos ? 'Ajuste interno do sistema' : 'Gravou a ficha sem mudar nada que apareça aqui'
  if (!outros.length) return unico.formato === 'foto' ? DA_FOTO[unico.acao] : `${VERBOS[unico.acao]}: ${unico.rotulo}`
  const primeiros = itens.slice(0, ITENS_A_VISTA).map(({ rotulo }) => rotulo)
  const mais = itens.length - primeiros.length
  return `Alterou ${itens.length} informações: ${primeiros.join(', ')}${mais ? ` e mais ${mais}` : ''}`
}

export interface RegistroLido {
  itens: ItemDoHistorico[]
  /** O que só o sistema entende. */
  internos: ItemDoHistorico[]
  resumo: string
}

/** Uma entrada do histórico como a pessoa a lê: a conta bancária primeiro, o resto na ordem da ficha. */
export function lerRegistroDaFicha(registro: Mudancas, contexto: ContextoDoHistorico): RegistroLido {
  const { mudancas } = registro
  const interna = (mudanca: MudancaDaFicha) => ehInterna(mudanca, rotuloDoCampoDaFicha(mudanca.campo).formato, mudancas)
  // filter and map build new arrays, so the sort leaves registro.mudancas in its stored order.
  const itens = mudancas
    .filter(mudanca => !interna(mudanca))
    .map(mudanca => lerMudanca(mudanca, registro, contexto))
    .sort((a, b) => Number(b.bancario) - Number(a.bancario) || lugarDoCampo(a.campo) - lugarDoCampo(b.campo))
  const internos = mudancas.filter(interna).map(mudanca => lerMudanca(mudanca, registro, contexto))
  return { itens, internos, resumo: resumir(registro, itens, internos.length) }
}

export interface AutorDoRegistro {
  nome: string
  tipo: 'pessoa' | 'sistema' | 'nao-identificado'
  /** O nome foi achado no registro de atividades. */
  pistaDoLog: boolean
}

/**
 * undefined is a member, so a record without authType still counts as the system, provided origem
 * says so.
 */
const DO_SISTEMA: ReadonlySet<string | undefined> = new Set(['service_account', 'system', undefined])

export function autorDoRegistro({
  autorNome,
  autorUid,
  autorPeloLog,
  origem,
  authType,
}: RegistroDaFicha): AutorDoRegistro {
  // The order decides: a name wins, an id alone means there is no name to show, and only then is
  // the system considered. pistaDoLog can be true only beside a name.
  if (autorNome) return { nome: autorNome, tipo: 'pessoa', pistaDoLog: !!autorPeloLog }
  if (autorUid) return { nome: 'Usuário que não existe mais', tipo: 'pessoa', pistaDoLog: false }
  if (origem === 'sistema' && DO_SISTEMA.has(authType))
    return { nome: 'O sistema (rotina automática)', tipo: 'sistema', pistaDoLog: false }
  return { nome: 'Autor não identificado', tipo: 'nao-identificado', pistaDoLog: false }
}

/**
 * UTC here matches the noon UTC date built in rotuloDoDia, so the weekday is that of the day
 * itself whatever the machine's time zone.
 */
const DIA_DA_SEMANA = new Intl.DateTimeFormat('pt-BR', { weekday: 'long', timeZone: 'UTC' })

/** Por dias do calendário: o que foi feito ontem às 23h já é "Ontem" à meia-noite e um. */
export function rotuloDoDia(instante: string | number | Date, agora: string | number | Date): string {
  // Both instants become local calendar days before subtracting, so 40 minutes across midnight
  // count as one day.
  const dia = diaNoFuso(new Date(instante))
  const passados = diasEntre(dia, diaNoFuso(new Date(agora)))
  if (passados === 0) return 'Hoje'
  if (passados === 1) return 'Ontem'
  const semana = DIA_DA_SEMANA.format(new Date(`${dia}T12:00:00Z`))
  return `${semana[0]!.toUpperCase()}${semana.slice(1)}, ${diaBr(dia)}`
}
