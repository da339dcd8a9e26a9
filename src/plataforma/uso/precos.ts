/**
 * Holds the price table that usage is measured against: for each kind of usage, how many units
 * make a priced block, what a block costs, what is free and in which region. A row spreads one of
 * the four service constants first and then adds its own fields, so a row that sets regiao again
 * replaces the shared one. Usage records and prices meet by id, because UsoPorTipo is keyed by the
 * same TipoDeUso. Nothing is calculated here, and the address of the price page is read once, when
 * the module loads.
 */
const ajustes: Partial<ImportMetaEnv> = import.meta.env ?? {}
/**
 * The fallback to {} above matters when the module is loaded outside Vite: there import.meta.env
 * is undefined and reading a property of it would throw.
 */
const PAGINA_DOS_PRECOS: string = ajustes.VITE_PAGINA_DOS_PRECOS || ''

/**
 * textosDoUso decides that a type is measured in bytes by comparing its bloco with this value, so
 * byte rows must use it and rows that count other things must not.
 */
export const GIB = 1024 ** 3

/**
 * The compiler does not check that each id has a row in tabelaDePrecos: a new id added here
 * without a price still compiles.
 */
export type TipoDeUso =
  | 'fs-leitura'
  | 'fs-gravacao'
  | 'fs-exclusao'
  | 'fs-armazenamento'
  | 'fs-saida'
  | 'fn-chamada'
  | 'fn-cpu'
  | 'fn-memoria'
  | 'st-armazenamento'
  | 'st-saida'
  | 'st-op-a'
  | 'st-op-b'
  | 'hs-saida'
  | 'hs-armazenamento'

/**
 * A missing key means no usage was recorded for that type, so readers have to supply the zero
 * themselves.
 */
export type UsoPorTipo = Partial<Record<TipoDeUso, number>>

/**
 * Limits are cumulative and in ascending order. In st-saida the first tier ends at 10 × 1,024 GiB
 * and the second at 150 × 1,024 GiB, so the second is 140 × 1,024 GiB wide, not 150.
 */
export interface FaixaDePreco {
  /** Até que unidade vale a faixa, contando desde a primeira; nulo na última. */
  ateUnidades: number | null
  /**
   * The block is the bloco of the row that holds the tier; a tier has no block size of its own.
   */
  nanoPorBloco: number
}

/**
 * The price applies to blocks, not units: 250,000 reads at 100,000 per block are 2.5 blocks, and
 * 2.5 × 45,000,000 nano gives US$ 0.1125 before the free quota. Billionths keep tiny prices whole,
 * such as the 2,500 of fn-memoria.
 */
export interface PrecoDoUso {
  id: TipoDeUso
  servico: string
  item: string
  unidade: string
  /** Quantas unidades tem um bloco, que é o que tem preço. */
  bloco: number
  /** Em bilionésimos de dólar. */
  nanoPorBloco: number
  /**
   * Where tiers exist, the first one repeats the nanoPorBloco of the row, so a change of price has
   * to be made in both places.
   */
  faixas?: readonly FaixaDePreco[]
  /**
   * The quantity is in units, not in blocks: fn-cpu multiplies 180,000 by its block of 1,000,000.
   */
  gratis: { quantidade: number; periodo: 'dia' | 'mes' }
  /**
   * Text to be read by people: some rows hold a region code, others a route or a description, so
   * it does not work as a region identifier.
   */
  regiao: string
  /** A página em que o preço se confere; "" quando o servidor não diz qual é. */
  fonte: string
}

/**
 * Without "as const" periodo would widen to string and no longer fit the type of gratis.
 */
const porDia = (quantidade: number) => ({ quantidade, periodo: 'dia' }) as const
const porMes = (quantidade: number) => ({ quantidade, periodo: 'mes' }) as const

const BANCO = { servico: 'Banco de dados', regiao: 'southamerica-east1', fonte: PAGINA_DOS_PRECOS }
const FUNCOES = { servico: 'Funções do servidor', regiao: 'us-central1', fonte: PAGINA_DOS_PRECOS }
const ARQUIVOS = { servico: 'Arquivos', regiao: 'us-east1', fonte: PAGINA_DOS_PRECOS }
const SITE = { servico: 'Site', regiao: 'rede de distribuição do site', fonte: PAGINA_DOS_PRECOS }

/** Preços de referência de uma nuvem paga pelo uso: dão a medida do que cada cliente pesa, e não uma fatura. */
export const tabelaDePrecos: readonly PrecoDoUso[] = [
  {
    ...BANCO,
    id: 'fs-leitura',
    item: 'Leituras de documento',
    unidade: 'documentos',
    bloco: 100_000,
    nanoPorBloco: 45_000_000,
    gratis: porDia(50_000),
  },
  {
    ...BANCO,
    id: 'fs-gravacao',
    item: 'Gravações de documento',
    unidade: 'documentos',
    bloco: 100_000,
    nanoPorBloco: 135_000_000,
    gratis: porDia(20_000),
  },
  {
    ...BANCO,
    id: 'fs-exclusao',
    item: 'Exclusões de documento',
    unidade: 'documentos',
    bloco: 100_000,
    nanoPorBloco: 15_000_000,
    gratis: porDia(20_000),
  },
  {
    ...BANCO,
    id: 'fs-armazenamento',
    item: 'Dados guardados no banco',
    unidade: 'bytes (média do mês)',
    bloco: GIB,
    nanoPorBloco: 135_000_000,
    gratis: porMes(GIB),
  },
  {
    ...BANCO,
    id: 'fs-saida',
    item: 'Saída de rede do banco (para a internet)',
    unidade: 'bytes',
    bloco: GIB,
    nanoPorBloco: 120_000_000,
    faixas: [
      { ateUnidades: 1_024 * GIB, nanoPorBloco: 120_000_000 },
      { ateUnidades: 10_240 * GIB, nanoPorBloco: 110_000_000 },
      { ateUnidades: null, nanoPorBloco: 80_000_000 },
    ],
    gratis: porMes(10 * GIB),
    regiao: 'southamerica-east1 → Américas',
  },
  {
    ...FUNCOES,
    id: 'fn-chamada',
    item: 'Chamadas de function',
    unidade: 'chamadas',
    bloco: 1_000_000,
    nanoPorBloco: 400_000_000,
    gratis: porMes(2_000_000),
  },
  {
    ...FUNCOES,
    id: 'fn-cpu',
    item: 'Tempo de processador das functions',
    unidade: 'mili-vCPU × milissegundo',
    bloco: 1_000_000,
    nanoPorBloco: 24_000,
    gratis: porMes(180_000 * 1_000_000),
  },
  {
    ...FUNCOES,
    id: 'fn-memoria',
    item: 'Memória das functions',
    unidade: 'MiB × milissegundo',
    bloco: 1_024_000,
    nanoPorBloco: 2_500,
    gratis: porMes(360_000 * 1_024_000),
  },
  {
    ...ARQUIVOS,
    id: 'st-armazenamento',
    item: 'Arquivos guardados',
    unidade: 'bytes (média do mês)',
    bloco: GIB,
    nanoPorBloco: 20_000_000,
    gratis: porMes(5 * GIB),
  },
  {
    ...ARQUIVOS,
    id: 'st-saida',
    item: 'Download de arquivos (fotos, PDFs)',
    unidade: 'bytes',
    bloco: GIB,
    nanoPorBloco: 120_000_000,
    faixas: [
      { ateUnidades: 10 * 1_024 * GIB, nanoPorBloco: 120_000_000 },
      { ateUnidades: 150 * 1_024 * GIB, nanoPorBloco: 110_000_000 },
      { ateUnidades: null, nanoPorBloco: 80_000_000 },
    ],
    gratis: porMes(100 * GIB),
    regiao: 'us-east1 → internet',
  },
  {
    ...ARQUIVOS,
    id: 'st-op-a',
    item: 'Operações classe A (envio, listagem)',
    unidade: 'operações',
    bloco: 1_000,
    nanoPorBloco: 5_000_000,
    gratis: porMes(5_000),
  },
  {
    ...ARQUIVOS,
    id: 'st-op-b',
    item: 'Operações classe B (download, leitura)',
    unidade: 'operações',
    bloco: 1_000,
    nanoPorBloco: 400_000,
    gratis: porMes(50_000),
  },
  {
    ...SITE,
    id: 'hs-saida',
    item: 'Transferência do site (telas, scripts)',
    unidade: 'bytes',
    bloco: GIB,
    nanoPorBloco: 150_000_000,
    gratis: porDia(360 * 1_024 * 1_024),
  },
  {
    ...SITE,
    id: 'hs-armazenamento',
    item: 'Versões do site guardadas',
    unidade: 'bytes',
    bloco: GIB,
    nanoPorBloco: 26_000_000,
    gratis: porMes(10 * GIB),
  },
]
