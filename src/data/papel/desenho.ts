/*
 * Turns a stored value of unknown shape into a complete DesenhoDoLayout, or null when there is no
 * header to read. normalizarLayout reads the header and then the footer through normalizarFaixa,
 * which checks elements one by one while both bands draw on a single image budget. Each element is
 * first read by its type and then, if it claims a document role, forced to a visible place and
 * size. The header finally gets back the roles it lacks, while the footer loses its roles and
 * disappears when empty. Bad values are replaced or clamped rather than reported.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { comoTexto } from '../texto/basico'
import { noIntervalo } from '../texto/numeros'
import { contrasteEntreCores, ehCorDaMarca } from '../ui/cor'
import { ehImagemEmDados } from './html'

/** "#rrggbb", ou a cor da marca de quem emite o papel. */
export type CorDoLayout = string
export type Alinhamento = 'esquerda' | 'centro' | 'direita'
/**
 * A role is separate from the id: a title may have any id, and an element whose id is 'titulo' has
 * no role unless this field says so.
 */
export type Obrigatorio = 'titulo' | 'numero' | 'selo' | 'empresa' | 'empresaLinha'

/** Posições e tamanhos em décimos de milímetro; letras em décimos de ponto. */
interface Comum {
  /**
   * Unique within its band only; header and footer are checked apart, so the same id may appear in
   * both.
   */
  id: string
  nome?: string
  /**
   * In a normalised layout each role appears exactly once in the header and not at all in the
   * footer.
   */
  obrigatorio?: Obrigatorio
  x: number
  y: number
  w: number
  h: number
  rot: number
  opacidade: number
  travado: boolean
  /**
   * Only the form of the identifier is checked, not whether another element shares the group.
   */
  grupo: string | null
}

export interface TextoDoLayout extends Comum {
  tipo: 'texto'
  conteudo: string
  /**
   * 'tema' is not a key of FONTES_DO_LAYOUT, so it has to be resolved to the theme's font before
   * looking up a pilha.
   */
  fonte: FonteDoLayout | 'tema'
  tamanho: number
  cor: CorDoLayout
  negrito: boolean
  italico: boolean
  sublinhado: boolean
  alinhar: Alinhamento
  vertical: 'topo' | 'meio' | 'base'
  caixaAlta: boolean
  espacoLetras: number
  alturaLinha: number
  fundo: CorDoLayout | null
  umaLinha: boolean
}

export interface FormaDoLayout extends Comum {
  tipo: 'forma'
  forma: (typeof FORMAS)[number]
  preenchimento: CorDoLayout | null
  borda: CorDoLayout | null
  espessura: number
  tracejado: Tracejado
  raio: number
}

export interface LinhaDoLayout extends Comum {
  tipo: 'linha'
  cor: CorDoLayout
  espessura: number
  tracejado: Tracejado
}

export interface ImagemDoLayout extends Comum {
  tipo: 'imagem'
  origem: 'logo' | 'enviada'
  /**
   * Filled only when origem is 'enviada'; for 'logo' a stored src is dropped and costs nothing in
   * the image budget.
   */
  src: string
  ajuste: 'conter' | 'cobrir'
  raio: number
  fundo: CorDoLayout | null
}

export interface SeloDoLayout extends Comum {
  tipo: 'selo'
  alinhar: Alinhamento
  tamanho: number
}

export type ElementoDoLayout = TextoDoLayout | FormaDoLayout | LinhaDoLayout | ImagemDoLayout | SeloDoLayout

export interface FaixaDoLayout {
  altura: number
  fundo: CorDoLayout | null
  elementos: ElementoDoLayout[]
}

export interface TemaDoLayout {
  fonte: FonteDoLayout
  corMarca: string | null
  tabela: (typeof ESTILOS_DE_TABELA)[number]
  corTexto: string
}

export interface MarcaDagua {
  ativo: boolean
  texto: string
  cor: string
  opacidade: number
  angulo: number
  tamanho: number
}

export interface Numeracao {
  ativo: boolean
  posicao: Alinhamento
  formato: (typeof FORMATOS_DA_NUMERACAO)[number]
}

export interface DesenhoDoLayout {
  /**
   * Written as 1 whatever the stored value says; the input's own versao is not read.
   */
  versao: 1
  modelo: string | null
  topo: FaixaDoLayout
  /**
   * Null when no element survives the checks, even if a height or background was stored.
   */
  rodape: FaixaDoLayout | null
  tema: TemaDoLayout
  marcaDagua: MarcaDagua
  numeracao: Numeracao
}

/**
 * 190 mm. Every x and w is measured against this width, in both bands.
 */
export const LARGURA_DA_FAIXA = 1900
export const ALTURA_MINIMA_DA_FAIXA = 60
// A folha de ponto reserva até 35 mm de cabeçalho e 20 mm de rodapé: mais do que isso empurraria o mês para outra página.
export const ALTURA_MAXIMA_DO_TOPO = 350
export const ALTURA_MAXIMA_DO_RODAPE = 200
/**
 * Counts stored entries before they are checked, so invalid ones use up places too. Restored
 * header fields come on top: 80 stored elements without roles give a header of 85.
 */
export const MAXIMO_DE_ELEMENTOS = 80
/** Em caracteres do endereço de dados; 350 mil são uns 250 KB de imagem. */
export const MAXIMO_DA_IMAGEM = 350_000
/** O layout inteiro cabe num documento do banco, que aceita um mega. */
export const ORCAMENTO_DE_IMAGENS = 900_000

/**
 * These lists serve twice: umDe checks stored values against them, and the layout types are
 * derived from them, so a new option is added in one place.
 */
const FORMAS = ['retangulo', 'elipse', 'triangulo', 'diagonal', 'diagonal-inversa'] as const
const TRACEJADOS = ['solido', 'tracejado', 'pontilhado'] as const
export type Tracejado = (typeof TRACEJADOS)[number]
const ALINHAMENTOS = ['esquerda', 'centro', 'direita'] as const
const ALINHAMENTOS_VERTICAIS = ['topo', 'meio', 'base'] as const
const AJUSTES = ['conter', 'cobrir'] as const
export const ESTILOS_DE_TABELA = ['padrao', 'minimalista', 'escura', 'grade', 'zebra', 'linhas'] as const
const FORMATOS_DA_NUMERACAO = ['pagina-x-de-y', 'x-de-y', 'pagina-x'] as const

export const FONTE_DO_PAPEL = 'Dedozur Ure'

/** Só fontes que o aparelho já tem, e a do papel, que vai junto com ele. */
export const FONTES_DO_LAYOUT = {
  sistema: { nome: 'Do sistema', pilha: "system-ui,-apple-system,'Segoe UI',Roboto,'Helvetica Neue',Arial,sans-serif" },
  moderna: { nome: 'Moderna', pilha: `'${FONTE_DO_PAPEL}','Segoe UI',Roboto,Arial,sans-serif` },
  reta: { nome: 'Reta', pilha: "Arial,Helvetica,'Liberation Sans',sans-serif" },
  larga: { nome: 'Larga', pilha: "Verdana,'DejaVu Sans',Geneva,sans-serif" },
  classica: { nome: 'Clássica', pilha: "Georgia,'Times New Roman','Liberation Serif',serif" },
  romana: { nome: 'Romana', pilha: "'Times New Roman',Times,'Liberation Serif',serif" },
  maquina: { nome: 'De máquina', pilha: "'Courier New',Courier,'Liberation Mono',monospace" },
} as const
export type FonteDoLayout = keyof typeof FONTES_DO_LAYOUT
/**
 * Object.keys returns plain strings; the cast gives the keys their type back so that umDe can
 * return a FonteDoLayout.
 */
const CHAVES_DAS_FONTES = Object.keys(FONTES_DO_LAYOUT) as FonteDoLayout[]

export const COR_DO_TEXTO = '#0f172a'
const TEXTO_DA_MARCA_DAGUA = 'RASCUNHO'
/**
 * Anchored at both ends, so quotes, spaces and angle brackets are refused anywhere in ids, groups
 * and model names.
 */
const IDENTIFICADOR = /^[\w-]{1,60}$/

type Campos = Record<string, unknown>

export const ehIdentificador = (valor: unknown): valor is string =>
  typeof valor === 'string' && IDENTIFICADOR.test(valor)
/**
 * Numeric strings are not converted: '90' gives the default, as do NaN and infinity. A finite
 * number outside the range goes to the nearest limit instead, so with 50, 720 and 100 a stored
 * 9000 becomes 720 but NaN becomes 100.
 */
const numero = (valor: unknown, minimo: number, maximo: number, padrao: number): number =>
  noIntervalo(typeof valor === 'number' && Number.isFinite(valor) ? valor : padrao, minimo, maximo)
const umDe = <T extends string>(lista: readonly T[], valor: unknown, padrao: T): T =>
  lista.find(item => item === valor) ?? padrao
/**
 * Elements and band backgrounds may also use the word 'marca'. The theme and the watermark call
 * ehCorDaMarca directly instead.
 */
const ehCor = (valor: unknown): valor is CorDoLayout => valor === 'marca' || ehCorDaMarca(valor)
const corOuNula = (valor: unknown): CorDoLayout | null => (ehCor(valor) ? valor : null)
const cor = (valor: unknown, padrao: string): CorDoLayout => (ehCor(valor) ? valor : padrao)

/**
 * The seal is left out because it is its own element type and has no text to carry a marker.
 */
const MARCADORES: Record<Exclude<Obrigatorio, 'selo'>, string> = {
  titulo: 'documento.titulo',
  numero: 'documento.numero',
  empresa: 'empresa',
  empresaLinha: 'empresa.linha',
}
const OBRIGATORIOS = [...Object.keys(MARCADORES), 'selo'] as Obrigatorio[]

/**
 * Spread first in the default text fields, so whatever a field lists after it wins, as the bold of
 * the title or the grey of the company line.
 */
const textoPadrao = {
  tipo: 'texto',
  fonte: 'tema',
  cor: COR_DO_TEXTO,
  rot: 0,
  opacidade: 100,
  travado: false,
  grupo: null,
  negrito: false,
  italico: false,
  sublinhado: false,
  caixaAlta: false,
  espacoLetras: 0,
  fundo: null,
  umaLinha: false,
} as const

/** Os campos que nenhum cabeçalho desenhado pode deixar de ter. */
export const elementosDoTopoPadrao = (): ElementoDoLayout[] => [
  {
    ...textoPadrao,
    id: 'titulo',
    nome: 'Título do documento',
    obrigatorio: 'titulo',
    x: 1100,
    y: 40,
    w: 760,
    h: 60,
    conteudo: '{{documento.titulo}}',
    tamanho: 90,
    negrito: true,
    alinhar: 'direita',
    vertical: 'meio',
    alturaLinha: 120,
  },
  {
    ...textoPadrao,
    id: 'numero',
    nome: 'Número do documento',
    obrigatorio: 'numero',
    x: 1100,
    y: 100,
    w: 760,
    h: 70,
    conteudo: '{{documento.numero}}',
    tamanho: 160,
    negrito: true,
    alinhar: 'direita',
    vertical: 'meio',
    alturaLinha: 110,
  },
  {
    tipo: 'selo',
    id: 'selo',
    nome: 'Etiqueta do documento',
    obrigatorio: 'selo',
    x: 1360,
    y: 175,
    w: 500,
    h: 50,
    rot: 0,
    opacidade: 100,
    travado: false,
    grupo: null,
    alinhar: 'direita',
    tamanho: 70,
  },
  {
    ...textoPadrao,
    id: 'empresa',
    nome: 'Nome da empresa',
    obrigatorio: 'empresa',
    x: 0,
    y: 40,
    w: 1000,
    h: 70,
    conteudo: '{{empresa}}',
    tamanho: 120,
    negrito: true,
    alinhar: 'esquerda',
    vertical: 'meio',
    alturaLinha: 120,
  },
  {
    ...textoPadrao,
    id: 'empresa-linha',
    nome: 'CNPJ / endereço',
    obrigatorio: 'empresaLinha',
    x: 0,
    y: 115,
    w: 1000,
    h: 60,
    conteudo: '{{empresa.linha}}',
    tamanho: 70,
    cor: '#64748b',
    alinhar: 'esquerda',
    vertical: 'topo',
    alturaLinha: 125,
  },
]

/**
 * Leaves out the common fields, so a type reader cannot return an id or a position that would
 * replace the checked ones when its result is spread last.
 */
type CamposDoTipo<E> = Omit<E, keyof Comum>

/**
 * The keys are also the list of accepted types: ehTipo looks them up here, so a new element type
 * needs its reader in this table.
 */
const CAMPOS_POR_TIPO = {
  // Letter sizes go from 5 to 72 points. An unknown font becomes 'sistema', not 'tema', so only an
  // explicit 'tema' follows the theme.
  texto: (e: Campos): CamposDoTipo<TextoDoLayout> => ({
    tipo: 'texto',
    conteudo: comoTexto(e.conteudo),
    fonte: umDe(['tema', ...CHAVES_DAS_FONTES], e.fonte, 'sistema'),
    tamanho: numero(e.tamanho, 50, 720, 100),
    cor: cor(e.cor, COR_DO_TEXTO),
    negrito: e.negrito === true,
    italico: e.italico === true,
    sublinhado: e.sublinhado === true,
    alinhar: umDe(ALINHAMENTOS, e.alinhar, 'esquerda'),
    vertical: umDe(ALINHAMENTOS_VERTICAIS, e.vertical, 'topo'),
    caixaAlta: e.caixaAlta === true,
    espacoLetras: numero(e.espacoLetras, -50, 500, 0),
    alturaLinha: numero(e.alturaLinha, 80, 300, 125),
    fundo: corOuNula(e.fundo),
    umaLinha: e.umaLinha === true,
  }),
  // Fill and border may both be null; the shape is then still kept in the layout.
  forma: (e: Campos): CamposDoTipo<FormaDoLayout> => ({
    tipo: 'forma',
    forma: umDe(FORMAS, e.forma, 'retangulo'),
    preenchimento: corOuNula(e.preenchimento),
    borda: corOuNula(e.borda),
    espessura: numero(e.espessura, 0, 50, 5),
    tracejado: umDe(TRACEJADOS, e.tracejado, 'solido'),
    raio: numero(e.raio, 0, 300, 0),
  }),
  // Unlike a shape's border, a line must have a colour and a thickness of at least 3.
  linha: (e: Campos): CamposDoTipo<LinhaDoLayout> => ({
    tipo: 'linha',
    cor: cor(e.cor, '#94a3b8'),
    espessura: numero(e.espessura, 3, 50, 5),
    tracejado: umDe(TRACEJADOS, e.tracejado, 'solido'),
  }),
  imagem: (e: Campos): CamposDoTipo<ImagemDoLayout> | null => {
    const origem = umDe(['logo', 'enviada'], e.origem, 'logo')
    // A sent image without acceptable data has nothing to show, so the null makes the whole
    // element drop out. An unknown origem has already become 'logo' and does not reach this
    // refusal.
    if (origem === 'enviada' && !ehImagemEmDados(e.src, MAXIMO_DA_IMAGEM)) return null
    return {
      tipo: 'imagem',
      origem,
      src: origem === 'enviada' ? comoTexto(e.src) : '',
      ajuste: umDe(AJUSTES, e.ajuste, 'conter'),
      raio: numero(e.raio, 0, 300, 0),
      fundo: corOuNula(e.fundo),
    }
  },
  selo: (e: Campos): CamposDoTipo<SeloDoLayout> => ({
    tipo: 'selo',
    alinhar: umDe(ALINHAMENTOS, e.alinhar, 'direita'),
    tamanho: numero(e.tamanho, 50, 200, 70),
  }),
}

/**
 * Object.hasOwn matters here: with a plain lookup or the in operator, a stored 'constructor' would
 * find an inherited function and be called as a reader.
 */
const ehTipo = (valor: unknown): valor is keyof typeof CAMPOS_POR_TIPO =>
  typeof valor === 'string' && Object.hasOwn(CAMPOS_POR_TIPO, valor)

/**
 * Without a valid id and a known type the element is dropped; any other bad field only falls back
 * to a default or limit. The role is copied as claimed, and aplicarObrigatorio decides later
 * whether it stands.
 */
function normalizarElemento(valor: unknown, alturaDaFaixa: number): ElementoDoLayout | null {
  if (!ehMapa(valor) || !ehIdentificador(valor.id) || !ehTipo(valor.tipo)) return null
  const doTipo = CAMPOS_POR_TIPO[valor.tipo](valor)
  if (!doTipo) return null
  // Size comes before position because the lower limits of x and y depend on it.
  const w = numero(valor.w, 10, LARGURA_DA_FAIXA, 400)
  const h = numero(valor.h, 5, ALTURA_MAXIMA_DO_TOPO, 100)
  const nome = comoTexto(valor.nome).trim().slice(0, 40)
  const obrigatorio = OBRIGATORIOS.find(papel => papel === valor.obrigatorio)
  // An ordinary element may hang over the sides as long as 10 units of its width stay inside: with
  // w 400, x runs from -390 to 1890. Bands are at most 350 high, so the upper limit of y is 345 in
  // any band, even a lower one.
  return {
    id: valor.id,
    ...(nome && { nome }),
    ...(obrigatorio && { obrigatorio }),
    x: numero(valor.x, 10 - w, LARGURA_DA_FAIXA - 10, 0),
    y: numero(valor.y, 5 - h, Math.max(alturaDaFaixa, ALTURA_MAXIMA_DO_TOPO) - 5, 0),
    w,
    h,
    rot: numero(valor.rot, -180, 180, 0),
    opacidade: numero(valor.opacidade, 0, 100, 100),
    travado: valor.travado === true,
    grupo: ehIdentificador(valor.grupo) ? valor.grupo : null,
    ...doTipo,
  }
}

function semObrigatorio(elemento: ElementoDoLayout): ElementoDoLayout {
  // Works on a copy, so the element passed in keeps its role.
  const comum = { ...elemento }
  delete comum.obrigatorio
  return comum
}

/**
 * Spaces inside the braces and letter case do not matter, so '{{ Documento.Titulo }}' counts. The
 * dot is escaped to match only a dot; replacing the first one is enough, as no marker has more
 * than one.
 */
const temMarcador = (conteudo: string, marcador: string): boolean =>
  new RegExp(`\\{\\{\\s*${marcador.replace('.', '\\.')}\\s*\\}\\}`, 'i').test(conteudo)

/** Um campo do documento fica sempre inteiro dentro da faixa, legível e com o dado que ele mostra. */
function aplicarObrigatorio(elemento: ElementoDoLayout, altura: number): ElementoDoLayout {
  const { obrigatorio } = elemento
  if (!obrigatorio) return elemento
  // A line that claims to be the title stays as a plain line. Losing the role here leaves it free
  // for a real title, stored or restored.
  if (elemento.tipo !== (obrigatorio === 'selo' ? 'selo' : 'texto')) return semObrigatorio(elemento)
  const w = Math.min(Math.max(elemento.w, obrigatorio === 'selo' ? 200 : 150), LARGURA_DA_FAIXA)
  // The band height is applied last, so the field never outgrows the band; as bands are at least
  // 60 high, the minimum of 30 still fits.
  const h = Math.min(Math.max(elemento.h, 30), altura)
  // Uses the corrected w and h, otherwise a field that was just enlarged could stick out again.
  // With w 900 and x 1500, x becomes 1900 - 900 = 1000.
  const noLugar = {
    w,
    h,
    x: noIntervalo(elemento.x, 0, LARGURA_DA_FAIXA - w),
    y: noIntervalo(elemento.y, 0, altura - h),
    opacidade: Math.max(elemento.opacidade, 60),
    rot: 0,
  }
  if (elemento.tipo === 'selo') return { ...elemento, ...noLugar, tamanho: Math.max(elemento.tamanho, 55) }
  // The type check above already settled this, but the compiler cannot link role to type; the line
  // narrows both so that MARCADORES can be indexed.
  if (elemento.tipo !== 'texto' || obrigatorio === 'selo') return elemento
  const marcador = MARCADORES[obrigatorio]
  // Text written around the marker is kept. If the marker is gone, the whole content is replaced
  // by it, because the field would no longer show its data.
  return {
    ...elemento,
    ...noLugar,
    conteudo: temMarcador(elemento.conteudo, marcador) ? elemento.conteudo : `{{${marcador}}}`,
    tamanho: Math.max(elemento.tamanho, 60),
    umaLinha: false,
  }
}

/**
 * An object rather than a number, so that what the header spends is still counted when the footer
 * is read.
 */
interface GastoComImagens {
  caracteres: number
}

function normalizarFaixa(
  valor: unknown,
  padrao: FaixaDoLayout,
  gasto: GastoComImagens,
  alturaMaxima: number,
): FaixaDoLayout {
  // A missing footer ends here with the empty default, which normalizarLayout then turns into
  // null. The header has already been checked to be a map.
  if (!ehMapa(valor)) return padrao
  const altura = numero(valor.altura, ALTURA_MINIMA_DA_FAIXA, alturaMaxima, Math.min(padrao.altura, alturaMaxima))
  const ids = new Set<string>()
  const papeis = new Set<Obrigatorio>()
  const elementos: ElementoDoLayout[] = []
  const guardados = Array.isArray(valor.elementos) ? valor.elementos.slice(0, MAXIMO_DE_ELEMENTOS) : []
  for (const guardado of guardados) {
    const lido = normalizarElemento(guardado, altura)
    // The first element with an id wins. An image refused for its weight has not registered its
    // id, so a later element may still use it.
    if (!lido || ids.has(lido.id)) continue
    const peso = lido.tipo === 'imagem' ? lido.src.length : 0
    // Skips only this element instead of stopping: with 680,000 spent, an image of 340,000 is left
    // out but a following one of 1,000 gets in.
    if (gasto.caracteres + peso > ORCAMENTO_DE_IMAGENS) continue
    gasto.caracteres += peso
    ids.add(lido.id)
    // The role is confirmed before it is counted, so an element of the wrong type cannot take it
    // from a later valid one.
    const conferido = aplicarObrigatorio(lido, altura)
    // Has to be read before the role is added to the set, or the first holder would count as its
    // own repeat.
    const repetido = conferido.obrigatorio && papeis.has(conferido.obrigatorio)
    if (conferido.obrigatorio) papeis.add(conferido.obrigatorio)
    elementos.push(repetido ? semObrigatorio(conferido) : conferido)
  }
  return { altura, fundo: corOuNula(valor.fundo), elementos }
}

function idLivre(id: string, usados: ReadonlySet<string>): string {
  // Tries the id itself, then -2, -3 and so on: with 'numero' and 'numero-2' taken, the answer is
  // 'numero-3'.
  let livre = id
  for (let n = 2; usados.has(livre); n++) livre = `${id}-${n}`
  return livre
}

/**
 * The lowest edge among the default fields, the seal's 175 + 50. Moving a default field lower
 * means raising this too.
 */
const ALTURA_DO_TOPO_PADRAO = 225

/**
 * O que falta do cabeçalho padrão volta, com um id que nenhum outro elemento use: o ajuste dos textos anda pelos ids. Numa
 * faixa mais baixa que a padrão os campos se apertam, para não caírem uns sobre os outros.
 */
function comObrigatorios(faixa: FaixaDoLayout): FaixaDoLayout {
  const papeis = new Set(faixa.elementos.map(e => e.obrigatorio))
  // Holds stored ids only and is not updated as fields are added; that is enough because the
  // default ids all differ, with or without a number at the end.
  const ids = new Set(faixa.elementos.map(e => e.id))
  // Never above 1, so a taller band leaves the defaults where they are. At 180 the factor is 0.8,
  // and the number field goes from y 100, h 70 to y 80, h 56.
  const aperto = Math.min(1, faixa.altura / ALTURA_DO_TOPO_PADRAO)
  const apertar = (medida: number) => Math.round(medida * aperto)
  // Only y and h are squeezed; x, width and letter size stay. aplicarObrigatorio runs afterwards
  // so that rounding or a very low band cannot push a field outside.
  const faltam = elementosDoTopoPadrao()
    .filter(e => !papeis.has(e.obrigatorio))
    .map(e => aplicarObrigatorio({ ...e, id: idLivre(e.id, ids), y: apertar(e.y), h: apertar(e.h) }, faixa.altura))
  return { ...faixa, elementos: [...faixa.elementos, ...faltam] }
}

function normalizarTema(valor: unknown): TemaDoLayout {
  const tema = ehMapa(valor) ? valor : {}
  // The order matters: the contrast is computed only once the value is known to be a colour. Paper
  // is taken as white, so a light grey such as #DDDDDD is replaced by the default text colour.
  const legivel = ehCorDaMarca(tema.corTexto) && contrasteEntreCores(tema.corTexto, '#ffffff') >= 4.5
  return {
    fonte: umDe(CHAVES_DAS_FONTES, tema.fonte, 'sistema'),
    corMarca: ehCorDaMarca(tema.corMarca) ? tema.corMarca.toLowerCase() : null,
    tabela: umDe(ESTILOS_DE_TABELA, tema.tabela, 'padrao'),
    corTexto: legivel ? comoTexto(tema.corTexto).toLowerCase() : COR_DO_TEXTO,
  }
}

/**
 * The cut to 40 comes before the filter, so removed characters still use up places, and an emoji
 * uses two. Trimming comes last because removing a character can leave a space at either end.
 */
function normalizarMarcaDagua(valor: unknown): MarcaDagua {
  const marca = ehMapa(valor) ? valor : {}
  // A fonte padrão com que o PDF escreve a marca só tem estas letras.
  const texto = comoTexto(marca.texto)
    .slice(0, 40)
    .replace(/[^\x20-\x7e\xa0-\xff]/g, '')
    .trim()
  // The fallback word also covers a text made only of removed characters, such as two emoji, and
  // is filled in even when the watermark is off.
  return {
    ativo: marca.ativo === true,
    texto: texto || TEXTO_DA_MARCA_DAGUA,
    cor: ehCorDaMarca(marca.cor) ? marca.cor : COR_DO_TEXTO,
    opacidade: numero(marca.opacidade, 1, 40, 8),
    angulo: numero(marca.angulo, -90, 90, 0),
    tamanho: numero(marca.tamanho, 20, 160, 80),
  }
}

/**
 * Position and format are filled in even when numbering is off, and only a literal true turns it
 * on.
 */
function normalizarNumeracao(valor: unknown): Numeracao {
  const numeracao = ehMapa(valor) ? valor : {}
  return {
    ativo: numeracao.ativo === true,
    posicao: umDe(ALINHAMENTOS, numeracao.posicao, 'direita'),
    formato: umDe(FORMATOS_DA_NUMERACAO, numeracao.formato, 'pagina-x-de-y'),
  }
}

/** O que está guardado foi editado por alguém: cada campo é conferido, e o que não presta toma o padrão ou sai. */
export function normalizarLayout(valor: unknown): DesenhoDoLayout | null {
  // The single case that gives null. An empty map as topo is enough to go on and yields the
  // default header; an array is not.
  if (!ehMapa(valor) || !ehMapa(valor.topo)) return null
  const gasto = { caracteres: 0 }
  // Both defaults share this one elementos array, and normalizarFaixa may return it as it is, so
  // later steps must build new arrays instead of pushing into it.
  const semElementos = { fundo: null, elementos: [] }
  // The header goes first and so has first claim on the image budget; swapping these two calls
  // would change which images survive.
  const topo = normalizarFaixa(valor.topo, { altura: 250, ...semElementos }, gasto, ALTURA_MAXIMA_DO_TOPO)
  const rodape = normalizarFaixa(valor.rodape, { altura: 120, ...semElementos }, gasto, ALTURA_MAXIMA_DO_RODAPE)
  // Roles are restored only after the whole header is read, when the taken ids and roles are
  // known. The footer's roles are removed because those fields belong to the header, even if the
  // same field also appears below.
  return {
    versao: 1,
    modelo: ehIdentificador(valor.modelo) ? valor.modelo : null,
    topo: comObrigatorios(topo),
    rodape: rodape.elementos.length ? { ...rodape, elementos: rodape.elementos.map(semObrigatorio) } : null,
    tema: normalizarTema(valor.tema),
    marcaDagua: normalizarMarcaDagua(valor.marcaDagua),
    numeracao: normalizarNumeracao(valor.numeracao),
  }
}
