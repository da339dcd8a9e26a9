/*
 * Holds the wording for the reading agent's codes (source types, confidence, alerts, run outcomes,
 * release stages) and two small rules on base lines. One rule gives the stage that follows
 * another; the other finds the global line in force on a day for a given set of dimensions.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { type DimensoesDaLinha, type EstagioDeLiberacao, vigenteNoDia } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'

export const tiposDeFonte = {
  oficial_do_orgao: 'Oficial do órgão',
  oficial_hospedado_por_terceiro: 'Oficial, hospedado por terceiro',
  auxiliar: 'Auxiliar (só para conferir)',
}

export const rotulosDaConfianca = { alta: 'Alta', media: 'Média', baixa: 'Baixa' }

export const alertasDaLeitura = {
  tabela: 'número de tabela — confira com a página original, linha a linha',
  numero_fora_da_linha: 'o número não está na mesma linha do trecho (pode ser de outra linha da tabela)',
  chave_fora_da_linha: 'o rótulo da linha da tabela não está na mesma linha do número',
  excecao: 'o dispositivo tem exceção — leia o artigo inteiro antes de aceitar',
  redacao_velha: 'o texto compilado pode mostrar a redação antiga — confira na lei que alterou',
  conflito: 'as fontes oficiais dizem números diferentes',
  fonte_unica: 'só uma fonte disse este número',
  terceiro: 'a fonte é oficial, mas hospedada por terceiro',
  confianca_baixa: 'a leitura teve confiança baixa',
  sem_conversao: 'este tipo de valor não é convertido sozinho — confira e digite',
  varios_numeros: 'a linha tem mais de um número — confira qual é de qual informação',
  data_fora_do_texto: 'a data de início não está escrita no texto lido — confira quando a lei começa a valer',
  retroativa:
    'a vigência começa no passado — documentos emitidos e meses fechados não mudam; confira o que já foi feito',
}

export const situacoesDaExecucao = {
  sem_mudanca: 'Sem mudança no texto — nada lido pela IA',
  extraido: 'Texto mudou — lido e conferido',
  nao_verificado: 'Não verificado nesta execução',
  layout_mudado: 'O artigo não foi encontrado na página (layout mudou?)',
  recusado: 'Coleta recusada',
  sem_dispositivo: 'Documento mudou — sem artigo para recortar (conferência humana)',
  teto: 'Parado no teto de consumo',
  sem_ia: 'Texto mudou — a IA não está configurada',
  pdf: 'PDF baixado — a leitura do texto do PDF é conferência humana nesta versão',
}

export const tetosDoAgente = [
  'entradaPorExecucao',
  'saidaPorExecucao',
  'entradaPorDia',
  'saidaPorDia',
  'entradaPorFonte',
] as const

export const rotulosDosEstagios: Record<EstagioDeLiberacao, string> = {
  ficticio: 'Só o ambiente de teste',
  piloto: 'Clientes piloto',
  todos: 'Todos os clientes',
}

/**
 * The release sequence is the order in which the labels above are written, so moving a label also
 * changes what `proximoEstagio` returns.
 */
const ordemDosEstagios = Object.keys(rotulosDosEstagios) as EstagioDeLiberacao[]

export function proximoEstagio(estagio: unknown): EstagioDeLiberacao | null {
  const posicao = ordemDosEstagios.indexOf(estagio as EstagioDeLiberacao)
  return posicao < 0 ? null : (ordemDosEstagios[posicao + 1] ?? null)
}

/**
 * Everything is optional because lines may be incomplete; `linhaVigente` filters out those it
 * cannot use.
 */
interface LinhaDatada {
  escopo?: { tipo: string } | null
  dimensoes?: DimensoesDaLinha
  vigencia?: { inicio?: Dia | null; fim?: Dia | null }
}

/**
 * Makes dimensions comparable whatever the order of their keys: `{ b: 2, a: 1 }` and `{ a: 1, b: 2
 * }` both become `["a,1","b,2"]`. Null, undefined and an empty map all become `[]`, so a line
 * without dimensions matches a request without them.
 */
const emTexto = (dimensoes?: DimensoesDaLinha | null) =>
  JSON.stringify(
    Object.entries(dimensoes ?? {})
      .map(String)
      .sort(),
  )

/**
 * A line with no scope counts as global, and one with no start date is left out. When several are
 * in force, the latest start wins: of lines starting on 2026-01-01 and 2026-04-01, a search on
 * 2026-05-10 takes April's. Comparing as text works because ISO dates sort in calendar order. The
 * filters produce a new array, so sorting does not disturb the caller's list.
 */
export const linhaVigente = <L extends LinhaDatada>(
  linhas: readonly L[],
  dimensoes: DimensoesDaLinha | null | undefined,
  dia: Dia,
): L | null =>
  linhas
    .filter(linha => ehMapa(linha) && (linha.escopo?.tipo ?? 'global') === 'global')
    .filter(
      linha => emTexto(linha.dimensoes) === emTexto(dimensoes) && linha.vigencia?.inicio && vigenteNoDia(linha, dia),
    )
    .sort((a, b) => String(b.vigencia?.inicio).localeCompare(String(a.vigencia?.inicio)))[0] ?? null
