/*
 * Finds which position in a header row holds each known field, and which required fields are
 * absent. Titles and accepted names are reduced to the same key before they are compared, so case,
 * punctuation and small joining words don't matter. The resulting map is what the row reader uses
 * to fetch cells, and the absent ones come back as names fit to show on screen.
 */
import { normalizarTexto } from '@/data/texto/basico'

/** Os cabeçalhos aceitos para cada coluna; o primeiro é o nome dela na tela. */
export const COLUNAS = {
  competencia: ['Competência', 'Mês/Ano', 'Mês de referência', 'Período'],
  nome: ['Nome', 'Nome do funcionário', 'Funcionário', 'Colaborador', 'Empregado'],
  cpf: ['CPF', 'CPF do funcionário'],
  matricula: ['Matrícula', 'Código do funcionário', 'Chapa'],
  descricao: ['Descrição', 'Descrição da verba', 'Descrição do evento', 'Verba', 'Evento', 'Rubrica'],
  provento: ['Provento', 'Proventos', 'Vencimento', 'Vencimentos'],
  desconto: ['Desconto', 'Descontos'],
  totalProventos: ['Total de proventos', 'Total de vencimentos'],
  totalDescontos: ['Total de descontos'],
  liquido: ['Líquido', 'Valor líquido', 'Líquido a receber', 'Total líquido'],
  cnpj: ['CNPJ', 'CNPJ da empresa'],
  codigo: ['Código da verba', 'Código do evento', 'Código da rubrica', 'Código', 'Cód.'],
  referencia: ['Referência', 'Ref.', 'Quantidade'],
  funcao: ['Função', 'Cargo'],
  cbo: ['CBO'],
  admissao: ['Admissão', 'Data de admissão'],
  departamento: ['Departamento', 'Setor', 'Lotação'],
  banco: ['Banco', 'Banco e conta'],
  salarioBase: ['Salário base'],
  baseInss: ['Base do INSS', 'Sal. contr. INSS'],
  baseFgts: ['Base do FGTS', 'Base cálc. FGTS'],
  fgtsMes: ['FGTS do mês', 'FGTS', 'Valor do FGTS'],
  baseIrrf: ['Base do IRRF', 'Base cálc. IRRF'],
  dependentesIrrf: ['Dependentes do IRRF', 'Dep. IRRF', 'Dependentes'],
  mensagem: ['Mensagem', 'Observação'],
  pagamento: ['Data do pagamento', 'Pagamento'],
  formaPg: ['Forma de pagamento'],
  feriasInicio: ['Início das férias', 'Início do gozo'],
  feriasFim: ['Fim das férias', 'Fim do gozo'],
  tipo: ['Tipo de folha', 'Tipo de cálculo'],
} as const

export type Coluna = keyof typeof COLUNAS
/**
 * A column that wasn't found has no key at all, which is what the `in` test of colunasQueFaltam
 * relies on.
 */
export type LugaresDasColunas = Partial<Record<Coluna, number>>

/** De cada grupo basta uma. */
export const OBRIGATORIAS: readonly (readonly Coluna[])[] = [
  ['competencia'],
  ['nome'],
  ['cpf', 'matricula'],
  ['descricao'],
  ['provento'],
  ['desconto'],
  ['totalProventos'],
  ['totalDescontos'],
  ['liquido'],
]

/**
 * Underscores become spaces first because they count as word characters: in "codigo_da_verba" the
 * "da" would otherwise have no boundary and survive. Both that and "Código da verba" end as
 * "codigoverba".
 */
const chaveDoTitulo = (titulo: unknown): string =>
  normalizarTexto(titulo)
    .replaceAll('_', ' ')
    .replace(/\bd[aeo]s?\b|[^a-z\d]/g, '')

export function lugaresDasColunas(linha: readonly unknown[]): LugaresDasColunas {
  const titulos = linha.map(chaveDoTitulo)
  return Object.fromEntries(
    Object.entries(COLUNAS).flatMap(([coluna, nomes]) => {
      // The order of the accepted names decides, not the order in the sheet: with both "Código"
      // and "Código da verba" present, the latter wins. Keys must match whole, so "Total de
      // proventos" is never taken for "Proventos". A repeated title gives its leftmost position.
      const lugar = nomes.map(nome => titulos.indexOf(chaveDoTitulo(nome))).find(achado => achado >= 0)
      return lugar === undefined ? [] : [[coluna, lugar]]
    }),
  )
}

/**
 * A group with alternatives is reported as one entry, such as "CPF ou Matrícula".
 */
export const colunasQueFaltam = (lugares: LugaresDasColunas): string[] =>
  OBRIGATORIAS.filter(grupo => !grupo.some(coluna => coluna in lugares)).map(grupo =>
    grupo.map(coluna => COLUNAS[coluna][0]).join(' ou '),
  )
