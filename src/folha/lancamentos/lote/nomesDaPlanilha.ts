/*
 * Holds the words a spreadsheet may use and translates them into columns, naturezas and company
 * rubricas. Everything written by a person goes through normalizar before it is compared, so the
 * lists here have to be kept in that same normalised form.
 */
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { normalizarTexto } from '@/data/texto/basico'
import type { ContextoDoLote } from '../lancamentoDaLinha'
import { NATUREZAS_DO_LANCAMENTO, type NaturezaDoLancamento } from '../naturezas'

/**
 * Runs of whitespace, non-breaking spaces and line breaks included, shrink to one space: 'hora
 * extra' equals 'hora extra'.
 */
export const normalizar = (texto: unknown): string => normalizarTexto(texto).replace(/\s+/g, ' ').trim()

/**
 * The keys also define ColunaDaPlanilha. A name with capitals or accents added here would not
 * match a normalised header.
 */
export const NOMES_DAS_COLUNAS = {
  cpf: ['cpf', 'cpf do colaborador', 'cpf do funcionario'],
  matricula: ['matricula', 'mat', 'mat.', 'chapa', 'registro'],
  tipo: ['tipo', 'natureza', 'rubrica', 'verba', 'evento', 'lancamento'],
  horas: ['horas', 'quantidade', 'qtd', 'qtde', 'horas ou quantidade'],
  valor: ['valor', 'valor (r$)', 'valor r$', 'r$'],
  motivo: ['motivo', 'descricao', 'observacao', 'obs', 'justificativa'],
  referencia: ['referencia', 'mes de referencia', 'mes da diferenca', 'ref', 'ref.'],
  percentual: ['percentual', 'porcentagem', '%'],
}

export type ColunaDaPlanilha = keyof typeof NOMES_DAS_COLUNAS

/**
 * Each row must follow the order of the header above it. The batch test reads this template and
 * expects two ready lines and one refused.
 */
export const MODELO_DA_PLANILHA = [
  ['CPF', 'Matrícula', 'Tipo', 'Horas', 'Valor', 'Motivo', 'Referência', 'Percentual'],
  ['000.000.000-00', '', 'Hora extra', '3:30', '', 'Plantão extra do dia 12', '', ''],
  ['', 'EXEMPLO', 'Prêmio', '', '150,00', 'Meta de assiduidade', '', ''],
  ['', 'EXEMPLO', 'Diferença salarial', '', '84,20', 'Reajuste pago com atraso', '01/2026', ''],
]

/**
 * Both the key and the rotulo lead to the natureza, so 'horaExtraMes' and 'Hora extra' give the
 * same result.
 */
const NOMES_DAS_NATUREZAS = new Map(
  Object.entries(NATUREZAS_DO_LANCAMENTO).flatMap(([chave, { rotulo }]) =>
    [chave, rotulo].map(nome => [normalizar(nome), chave as NaturezaDoLancamento] as const),
  ),
)

// Sem "HE 100%": o percentual é o dos parâmetros, e o apelido prometeria outro.
const APELIDOS: Partial<Record<NaturezaDoLancamento, string[]>> = {
  horaExtraMes: ['he', 'extra', 'horas extras', 'hora-extra'],
  horaExtraMesDomFer: ['he domingo', 'he feriado', 'hora extra domingo', 'hora extra feriado'],
  adicionalNoturnoMes: ['adicional noturno', 'noturno', 'horas noturnas'],
  premio: ['premiacao'],
  reembolso: ['ressarcimento'],
  descontoAvulso: ['desconto'],
}

export const naturezaPeloNome = (tipo: string): NaturezaDoLancamento | undefined =>
  NOMES_DAS_NATUREZAS.get(normalizar(tipo))

/**
 * The cell is normalised but the nicknames are not, so they must be written in lower case without
 * accents. 'HE' becomes 'he' and gives horaExtraMes.
 */
export const naturezaPeloApelido = (tipo: string): NaturezaDoLancamento | undefined =>
  (Object.keys(APELIDOS) as NaturezaDoLancamento[]).find(natureza => APELIDOS[natureza]?.includes(normalizar(tipo)))

export function rubricaPeloTipo(
  tipo: string,
  empresaId: string,
  { rubricas }: Pick<ContextoDoLote, 'rubricas'>,
): OpcaoDeLancamento | null {
  const opcoes = rubricas(empresaId)
  const escrito = normalizar(tipo)
  // Takes the code from '397 — atrasos' or from a bare '397'. Text with spaces and no dash gives
  // undefined, which equals no code. A code with an inner hyphen stays whole.
  const codigo = /^([\w.-]+)(?:\s*[-—–].*)?$/.exec(escrito)?.[1]
  // The code is tried on all the options before any name, so an option whose name looks like
  // another's code does not win over it.
  return (
    opcoes.find(({ rubrica }) => normalizar(rubrica.codRubr) === codigo) ??
    opcoes.find(({ rubrica, rotulo }) => normalizar(rubrica.nome) === escrito || normalizar(rotulo) === escrito) ??
    null
  )
}
