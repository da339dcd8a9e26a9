/*
 * Holds the fixed vocabulary of the stockroom: movement types, reasons, return conditions,
 * categories, natures and face check results, with their labels. Most lists are written as a
 * key-to-label record and pass through opcoes, which makes them ordered options for selection. The
 * label functions go the other way, from a recorded key to its text, and give a fallback for a key
 * they don't know, so old or unexpected data still displays.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import type {
  CategoriaDoAlmox,
  CondicaoDaDevolucao,
  NaturezaDoItem,
  ResultadoDoRosto,
  TipoDeMovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'

export interface Opcao<V extends string = string> {
  valor: V
  rotulo: string
}

/**
 * Options come out in the order the keys are written, so moving a line in a record moves it on
 * screen. The cast is needed because Object.entries widens the keys to string.
 */
const opcoes = <V extends string>(rotulos: Readonly<Record<V, string>>): readonly Opcao<V>[] =>
  (Object.entries(rotulos) as [V, string][]).map(([valor, rotulo]) => ({ valor, rotulo }))

/** Na ordem em que se oferecem. Quem pode fazer cada um é `permissaoDoMovimento`. */
export const TIPOS_DE_MOVIMENTO: Readonly<
  Record<TipoDeMovimentoDoAlmoxarifado, { rotulo: string; tom: Tom; descricao: string }>
> = {
  entrada: {
    rotulo: 'Entrada',
    tom: 'ok',
    descricao: 'Material que chegou de fornecedor, com a nota fiscal. Soma no estoque e atualiza o custo médio.',
  },
  saida: {
    rotulo: 'Saída',
    tom: 'info',
    descricao: 'Entrega de material a uma pessoa, a um posto ou a um setor. Baixa o estoque.',
  },
  devolucao: {
    rotulo: 'Devolução',
    tom: 'ok',
    descricao: 'Material que voltou de uma pessoa ou de um posto. Só o que volta em bom estado retorna ao estoque.',
  },
  transferencia: {
    rotulo: 'Transferência',
    tom: 'neutro',
    descricao: 'Material que muda de um almoxarifado para outro. O total da empresa não muda.',
  },
  ajuste: {
    rotulo: 'Ajuste',
    tom: 'atencao',
    descricao: 'Correção do saldo depois de uma conferência: o que se achou a mais ou o que faltou.',
  },
  perda: {
    rotulo: 'Perda',
    tom: 'grave',
    descricao: 'Material perdido, extraviado, vencido ou danificado no estoque. Baixa o estoque com o motivo.',
  },
}

/**
 * Accepts unknown because the type may come from stored data. Object.hasOwn rejects inherited
 * names: "toString" gives undefined instead of a function from the prototype.
 */
const doMovimento = (tipo: unknown) =>
  Object.hasOwn(TIPOS_DE_MOVIMENTO, String(tipo))
    ? TIPOS_DE_MOVIMENTO[tipo as TipoDeMovimentoDoAlmoxarifado]
    : undefined

/**
 * An unknown type still gets a text here and a neutral tone below, so callers need no check of
 * their own.
 */
export const rotuloDoTipo = (tipo: unknown): string => doMovimento(tipo)?.rotulo ?? 'Documento'
export const tomDoTipo = (tipo: unknown): Tom => doMovimento(tipo)?.tom ?? 'neutro'

/**
 * These keys are what rotuloDoMotivo matches against the recorded reason. Renaming one would make
 * earlier records show the bare key instead of the label.
 */
const MOTIVOS_DE_AJUSTE = opcoes({
  contagem: 'Diferença na contagem',
  lancamento: 'Lançamento errado anterior',
  saldo_inicial: 'Saldo inicial (implantação)',
  outro: 'Outro',
})

export const MOTIVOS_DE_PERDA = opcoes({
  extravio: 'Extravio',
  dano: 'Dano no estoque',
  vencimento: 'Vencido',
  furto: 'Furto ou roubo',
  descarte: 'Descarte',
  outro: 'Outro',
})

/**
 * Some keys also exist among the loss reasons with another meaning: dano is "Reposição por dano"
 * here and "Dano no estoque" there. A reason can therefore be read only together with its movement
 * type.
 */
export const MOTIVOS_DE_SAIDA = opcoes({
  admissao: 'Primeira entrega',
  desgaste: 'Troca por desgaste',
  tamanho: 'Troca de tamanho',
  vida_util: 'Fim da vida útil',
  dano: 'Reposição por dano',
  extravio: 'Reposição por perda ou extravio',
  uso: 'Uso no serviço',
  requisicao: 'Requisição',
  outro: 'Outro',
})

/**
 * Types left out have no list, so motivosDoTipo gives an empty one and rotuloDoMotivo returns the
 * recorded text as it is, or "" when there is none. Adding a type here is enough for both to pick
 * it up.
 */
const MOTIVOS: Partial<Record<TipoDeMovimentoDoAlmoxarifado, readonly Opcao[]>> = {
  saida: MOTIVOS_DE_SAIDA,
  ajuste: MOTIVOS_DE_AJUSTE,
  perda: MOTIVOS_DE_PERDA,
}

/** Vazia para o movimento que não pede motivo. */
export const motivosDoTipo = (tipo: TipoDeMovimentoDoAlmoxarifado): readonly Opcao[] => MOTIVOS[tipo] ?? []

/** O que não está na lista aparece como foi gravado. */
export const rotuloDoMotivo = (tipo: TipoDeMovimentoDoAlmoxarifado, motivo: string | null | undefined): string =>
  motivosDoTipo(tipo).find(({ valor }) => valor === motivo)?.rotulo ?? motivo ?? ''

/**
 * Only bom is described as returning to stock, which matches the description of devolucao above;
 * the texts must change together.
 */
export const CONDICOES_DA_DEVOLUCAO: readonly Opcao<CondicaoDaDevolucao>[] = opcoes({
  bom: 'Bom — voltou ao estoque',
  danificado: 'Danificado — não voltou ao estoque',
  descarte: 'Descarte — não voltou ao estoque',
})

export const categoriasDoAlmox: readonly Opcao<CategoriaDoAlmox>[] = opcoes({
  uniforme: 'Uniforme',
  epi: 'EPI',
  limpeza: 'Limpeza',
  descartavel: 'Descartáveis',
  escritorio: 'Escritório',
  equipamento: 'Equipamento',
  ferramenta: 'Ferramenta',
  informatica: 'Informática',
  outros: 'Outros',
})

/**
 * A missing or unknown category reads the same as one recorded as outros, so the label alone can't
 * tell them apart.
 */
export const rotuloDaCategoria = (categoria: unknown): string =>
  categoriasDoAlmox.find(({ valor }) => valor === categoria)?.rotulo ?? 'Outros'

export const NATUREZAS_DO_ITEM: readonly Opcao<NaturezaDoItem>[] = opcoes({
  consumo: 'Consumo',
  emprestimo: 'Empréstimo',
  pessoal: 'Entregue à pessoa',
})

/**
 * Falls back to "Consumo", so an item without a nature is displayed as consumable.
 */
export const rotuloDaNatureza = (natureza: unknown): string =>
  NATUREZAS_DO_ITEM.find(({ valor }) => valor === natureza)?.rotulo ?? 'Consumo'

/**
 * Keys with a hyphen need quotes. The Record type requires a label for each ResultadoDoRosto, and
 * there is no fallback for other values.
 */
export const rotulosDoRosto: Readonly<Record<ResultadoDoRosto, string>> = {
  confere: 'Rosto conferido',
  'nao-confere': 'O rosto não conferiu',
  'sem-cadastro': 'Sem rosto cadastrado',
  falhou: 'Reconhecimento indisponível',
}

/** Um item emprestado que não diz o prazo volta em uma semana. */
export const DIAS_DO_EMPRESTIMO = 7
