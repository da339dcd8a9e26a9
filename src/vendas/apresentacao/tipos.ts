import type { ResultadoDoPreco } from '../precos/tipos'
import type { DadosDoDocumento, TextosDaProposta } from '../propostas/tipos'

export type ChaveDoFormato = 'tela' | 'a4Paisagem' | 'a4Retrato'

export interface FormatoDoDeck {
  nome: string
  /** Em pontos da tela: todo slide se compõe neste tamanho, e a tela e o papel o ampliam por inteiro. */
  w: number
  h: number
  mm: readonly [largura: number, altura: number]
  /** O que os layouts fazem com os próprios tamanhos neste formato. */
  escala: number
}

export type EstiloDoTitulo = 'simples' | 'sublinhado' | 'barraLateral' | 'barraTopo' | 'bloco'

/** Uma cor do tema pelo nome, que só vira cor ao desenhar. */
export type NomeDeCor = 'prim' | 'acento' | 'texto' | 'texto2' | 'sup' | 'fundo' | 'borda' | 'claro' | 'escuro' | 'tema'

/** "#rrggbb" ou um `NomeDeCor`. */
export type CorDoDeck = string

export interface TemaDoDeck {
  id: string
  nome: string
  /** Sem ela, vale a cor da empresa. */
  prim?: string
  acento?: string
  fundo: string
  sup: string
  texto: string
  texto2: string
  borda: string
  escuro: string
  /** O fundo dos slides de destaque. */
  capa: 'marca' | 'escuro' | 'fundo'
  fonteTitulo: string
  fonteCorpo: string
  estiloTitulo: EstiloDoTitulo
  pesoTitulo: number
  raio: number
}

/** O tema com os ajustes do deck e a cor da empresa. */
export interface TemaResolvido extends TemaDoDeck {
  prim: string
  acento: string
  primClaro: string
  /** A letra que se lê em cima da cor principal. */
  sobrePrim: string
  /** A cor principal num fundo escuro. */
  primSobreEscuro: string
  primProfundo: string
}

export interface AjustesDoTema {
  prim?: string
  acento?: string
  fonteTitulo?: string
  fonteCorpo?: string
  estiloTitulo?: EstiloDoTitulo
  raio?: number
}

export interface ItemDaLista {
  titulo: string
  texto: string
  icone?: string
  marca?: string
  /** O id de uma imagem guardada. */
  img?: string
}

export interface ImagemNoSlide {
  t: 'imagem'
  id: string
  ajuste: 'cobrir' | 'conter'
  /** O ponto que fica à vista quando a foto é cortada, em porcento. */
  foco?: [x: number, y: number]
}

export type ValorDoEspaco =
  | { t: 'texto'; v: string }
  | { t: 'bloco'; id: string }
  | { t: 'blocoLista'; id: string }
  | { t: 'lista'; itens: ItemDaLista[] }
  | ImagemNoSlide
  | { t: 'logo' }
  | { t: 'vazio' }

export type EspacosDoSlide = Record<string, ValorDoEspaco>

/** Em milésimos da largura e da altura do slide; a rotação, em graus. */
export interface GeometriaDoElemento {
  x: number
  y: number
  w: number
  h: number
  rot: number
}

interface ElementoComum {
  id: string
  geo: GeometriaDoElemento
  geoPorFormato?: Partial<Record<ChaveDoFormato, GeometriaDoElemento>>
  z: number
  opacidade: number
  travado: boolean
  grupo: string | null
  /** Fica atrás do conteúdo do layout. */
  atras?: true
}

export type FormaDoElemento =
  'retangulo' | 'elipse' | 'linha' | 'triangulo' | 'seta' | 'onda' | 'ondaDupla' | 'ondaLateral' | 'diagonal' | 'canto'

export interface TextoLivre extends ElementoComum {
  tipo: 'texto'
  v: string
  tamanho: number
  cor: CorDoDeck
  peso: 400 | 500 | 600 | 700 | 800
  fonte: 'titulo' | 'corpo'
  alinhar: 'esquerda' | 'centro' | 'direita'
  italico: boolean
}

export interface FormaLivre extends ElementoComum {
  tipo: 'forma'
  forma: FormaDoElemento
  preenchimento: CorDoDeck | null
  borda: CorDoDeck | null
  espessura: number
  raio: number
  cor2?: CorDoDeck
  espelhoH?: true
  espelhoV?: true
}

export interface ImagemLivre extends ElementoComum {
  tipo: 'imagem'
  img: ImagemNoSlide | { t: 'logo' }
  raio: number
}

export interface IconeLivre extends ElementoComum {
  tipo: 'icone'
  icone: string
  cor: CorDoDeck
  traco: number
}

export type ElementoLivre = TextoLivre | FormaLivre | ImagemLivre | IconeLivre

export type FundoDoSlide =
  | { t: 'tema' }
  | { t: 'marca' }
  | { t: 'escuro' }
  | { t: 'cor'; cor: string }
  | { t: 'gradiente'; de: string; para: string; angulo: number }
  | { t: 'imagem'; id: string; escurecer: number }

/** Quanto o conteúdo se afasta de cada borda, em milésimos da largura (`e`, `d`) e da altura (`t`, `b`). */
export interface RecuoDoConteudo {
  e: number
  d: number
  t: number
  b: number
}

export interface SlideDoDeck {
  id: string
  layout: string
  /** "" é a primeira variante do layout. */
  variante: string
  /** Também guarda o conteúdo de espaços que o layout de agora não desenha. */
  espacos: EspacosDoSlide
  livres: ElementoLivre[]
  fundo: FundoDoSlide
  oculto: boolean
  notas: string
  secao?: string
  /** O campo da proposta que tem de estar preenchido para o slide sair. */
  soSe?: string
  semMoldura?: true
  recuo?: RecuoDoConteudo
}

/** Os enfeites que se repetem atrás do conteúdo de todo slide. */
export interface MolduraDoDeck {
  preset: string
  livres: FormaLivre[]
  recuo: RecuoDoConteudo
  escala: number
  trocarCores: boolean
  espelhar: boolean
}

export interface RodapeDoDeck {
  logo: boolean
  numero: boolean
  texto: string
}

/** Guardada dentro de uma proposta, de um modelo ou do papel enviado. Lê-se sempre por `lerDeck`. */
export interface DeckDaApresentacao {
  versao: 1
  formato: ChaveDoFormato
  tema: string
  ajustes: AjustesDoTema
  slides: SlideDoDeck[]
  rodape: RodapeDoDeck
  moldura?: MolduraDoDeck | null
}

/** O que os slides leem da proposta. */
export interface DadosDaProposta {
  d: DadosDoDocumento
  r: ResultadoDoPreco
  marca: { cor: string | null; logoDataUrl: string }
  /** O texto de cada campo de substituição. */
  valores: Record<string, string>
}

export interface ContextoDoDeck {
  deck: DeckDaApresentacao
  formato: ChaveDoFormato
  tema: TemaResolvido
  /** A marca da empresa em dados, ou "". */
  logo: string
  /** Id da imagem → o endereço dela em dados. */
  imagens: Readonly<Record<string, string>>
  /** Falta quando o deck se desenha sem proposta: nos modelos e na apresentação da empresa. */
  dados?: DadosDaProposta
  T: TextosDaProposta
  /** "editor" põe as marcas em que o estúdio prende os cliques. */
  modo: 'editor' | 'papel'
}

/** O que o `render` de um layout recebe: os espaços já se escrevem como HTML, com os campos da proposta preenchidos. */
export interface ContextoDoSlide extends ContextoDoDeck {
  slide: SlideDoDeck
  /** A posição entre os slides que saem, desde 1. */
  n: number
  total: number
  /** O que sobra do slide depois dos recuos. */
  W: number
  H: number
  /** Quantas vezes a área do formato é maior que a que sobrou: 1 sem recuos. */
  aperto: number
  apertoAltura: number
  retrato: boolean
  e: number
  px: (n: number) => number
  vazio: (chave: string) => boolean
  /** O espaço de texto dentro de um elemento; no papel, nada se está vazio. */
  txt: (chave: string, classes?: string, marca?: string) => string
  puro: (chave: string) => string
  lista: (chave: string) => ItemDaLista[]
  /** A caixa da lista que o layout desenha. */
  listaMarcada: (chave: string, html: string, classes?: string, estilo?: string) => string
  temImg: (chave: string) => boolean
  img: (chave: string, classes?: string) => string
  icone: (id: string | undefined, classes?: string, traco?: number) => string
  imgDoItem: (id: string | undefined, classes?: string) => string
}

export interface VarianteDoLayout {
  id: string
  nome: string
}

export interface EspacoDoLayout {
  chave: string
  rotulo: string
  tipo: 'texto' | 'imagem' | 'lista'
  /** De uma linha só. */
  curto?: true
  dica?: string
  /** Para quantos itens o layout foi desenhado. */
  min?: number
  max?: number
}

export interface LayoutDeSlide {
  /** O slide guarda este id, e leva a classe "tk-l-" com ele. */
  id: string
  nome: string
  grupo: string
  descricao: string
  /** A primeira é a de quem não escolheu. */
  variantes: readonly VarianteDoLayout[]
  espacos: readonly EspacoDoLayout[]
  exemplo: () => EspacosDoSlide
  /** O HTML da caixa de conteúdo. `contexto.slide.variante` já é uma das variantes do layout. */
  render: (contexto: ContextoDoSlide) => string
  /** Cada regra começa pela classe do layout. */
  css: string
  /** A variante sai no fundo de destaque do tema, se o slide não escolheu outro. */
  destaque?: (variante: string) => boolean
  /** Os dados escolhem a variante, no lugar da que está guardada. */
  variantePorContexto?: (contexto: ContextoDoDeck) => string
  /** Por que o slide não pode sair; nulo se pode. */
  indisponivel?: (contexto: ContextoDoDeck) => string | null
  /** O slide que fica fora por causa do layout não aparece entre os avisos. */
  foraEmSilencio?: true
  semRodape?: true
}
