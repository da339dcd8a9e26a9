/*
 * Writes the payroll as semicolon-separated text for the accountant. COLUNAS alone sets the
 * layout: the header, the workers' rows and the totals row are made by walking it in the same
 * order, so a column added there appears in all three. csvDaFolha gives the text, nomeDoCsvDaFolha
 * the file name, and baixarCsv delivers both.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { mesBr } from '@/data/calendario/textos'
import { BOM_UTF8, celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import { baixar } from '@/data/pdf/entrega'
import { normalizarTexto } from '@/data/texto/basico'
import { basesDoInssEDoFgts, basesDoResultado, itensDosLancamentos, somaDosItens } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'

export interface LinhaDoContador {
  func: Partial<Pick<Funcionario, 'matricula' | 'nome' | 'cpf' | 'cargo' | 'admissao' | 'status'>>
  r: ResultadoDaFolha
  postoNome: string
}

interface Coluna {
  nome: string
  celula: (linha: LinhaDoContador) => string
  /**
   * Left out where a sum has no use; the totals row then gets an empty cell, which keeps the later
   * ones under their headers.
   */
  total?: (linhas: readonly LinhaDoContador[]) => string
}

const texto = (nome: string, ler: (linha: LinhaDoContador) => unknown): Coluna => ({
  nome,
  celula: linha => celulaCsv(ler(linha)),
})

/**
 * Adds the raw numbers and formats once at the end, since the formatted cells are text. `escrever`
 * is centavosParaCsv for money and String for days.
 */
const somada = (nome: string, ler: (r: ResultadoDaFolha) => number, escrever: (n: number) => string): Coluna => ({
  nome,
  celula: ({ r }) => escrever(ler(r)),
  total: linhas => escrever(linhas.reduce((soma, { r }) => soma + ler(r), 0)),
})

const dinheiro = (nome: string, ler: (r: ResultadoDaFolha) => number) => somada(nome, ler, centavosParaCsv)
/**
 * The result holds the reason for the estimate, and having one is what marks the row.
 */
const estimado = ({ r }: LinhaDoContador) => !!r.inssPatronalEstimado
const simOuNada = (sim: boolean) => (sim ? 'sim' : '')

/**
 * Packs a varying number of entries into one cell, so that the row keeps its width; discounts get
 * a minus sign in front.
 */
const detalheDosLancamentos = ({ r }: LinhaDoContador): string =>
  itensDosLancamentos(r)
    .map(({ rotulo, referencia, lado, centavos }) => {
      const deQuando = referencia ? ` (ref. ${mesBr(referencia)})` : ''
      return `${rotulo}${deQuando}: ${lado === 'desconto' ? '-' : ''}${centavosParaCsv(centavos)}`
    })
    .join(' | ')

const COLUNAS: readonly Coluna[] = [
  texto('Matrícula', ({ func }) => func.matricula),
  { ...texto('Nome', ({ func }) => func.nome), total: linhas => celulaCsv(`TOTAL (${linhas.length} colaboradores)`) },
  texto('CPF', ({ func }) => func.cpf),
  texto('Cargo', ({ func }) => func.cargo),
  texto('Posto', ({ postoNome }) => postoNome),
  texto('Admissão', ({ func }) => func.admissao),
  texto('Situação', ({ func }) => func.status),
  { nome: 'Dias pagos', celula: ({ r }) => String(r.avosPagos) },
  dinheiro('Salário', r => r.salarioBase),
  dinheiro('Periculosidade', r => r.periculosidade),
  dinheiro('Insalubridade', r => r.insalubridade),
  dinheiro('Adicional noturno', r => r.adicionalNoturno),
  dinheiro('Hora extra', r => r.horaExtra),
  dinheiro('Total de proventos', r => r.proventos),
  dinheiro('INSS', r => r.inss),
  dinheiro('IRRF', r => r.irrf),
  dinheiro('Vale-transporte', r => r.descontoVT),
  dinheiro('Vale-refeição e alimentação', r => r.descontoVR),
  dinheiro('Faltas', r => r.descontoFaltas),
  dinheiro('Adiantamentos', r => r.adiantamentos),
  dinheiro('Total de descontos', r => r.descontos),
  dinheiro('Líquido', r => r.liquido),
  dinheiro('Base do INSS', r => basesDoResultado(r).inss),
  // As férias têm coluna própria, no fim.
  dinheiro('Base do FGTS', r => basesDoInssEDoFgts({ ...r, ferias: undefined }).fgts),
  dinheiro('FGTS', r => r.fgts),
  dinheiro('INSS patronal', r => r.inssPatronal),
  dinheiro('Provisões', r => r.provisoes),
  dinheiro('Custo total', r => r.custoTotal),
  somada('Dias de férias', r => r.avosFerias, String),
  dinheiro('Base do INSS das férias', r => r.ferias?.baseInssCentavos ?? 0),
  dinheiro('INSS retido nas férias', r => r.ferias?.inssRetidoCentavos ?? 0),
  {
    nome: 'INSS patronal estimado',
    celula: linha => simOuNada(estimado(linha)),
    // One estimated row is enough to mark the total, because the summed patronal INSS then
    // contains an estimate.
    total: linhas => simOuNada(linhas.some(estimado)),
  },
  dinheiro('Lançamentos: proventos', r => somaDosItens(r, ({ lado }) => lado === 'provento')),
  dinheiro('Lançamentos: descontos', r => somaDosItens(r, ({ lado }) => lado === 'desconto')),
  texto('Lançamentos do mês', detalheDosLancamentos),
]

/**
 * Counts workers but gives each different reason once: three estimated rows with two reasons yield
 * "3 colaborador(es)" and two explanations. With none it returns '', and csvDaFolha still writes
 * that row blank, so the header stays on the third.
 */
function avisoDaEstimativa(linhas: readonly LinhaDoContador[]): string {
  const porques = linhas.filter(estimado).map(({ r }) => r.inssPatronalEstimado)
  if (!porques.length) return ''
  return celulaCsv(
    `ATENÇÃO: o INSS patronal de ${porques.length} colaborador(es) é ESTIMATIVA, não número para guia. ${[...new Set(porques)].join(' ')}`,
  )
}

export const csvDaFolha = (linhas: readonly LinhaDoContador[], rotulo: string): string =>
  [
    ['Folha de pagamento', rotulo],
    [avisoDaEstimativa(linhas)],
    COLUNAS.map(({ nome }) => nome),
    ...linhas.map(linha => COLUNAS.map(({ celula }) => celula(linha))),
    COLUNAS.map(({ total }) => total?.(linhas) ?? ''),
  ]
    .map(celulas => celulas.join(';'))
    .join('\n')

/**
 * Runs of anything outside a-z and 0-9 become one hyphen, so at most one is left at each end for
 * the second replace: a normalised "alfa & beta." gives "alfa-beta-" and then "alfa-beta". A null
 * or empty name falls back to 'folha'.
 */
export function nomeDoCsvDaFolha(competencia: string, nomeDaEmpresa?: string | null): string {
  const nome = normalizarTexto(nomeDaEmpresa || 'folha').replace(/[^a-z0-9]+/g, '-')
  return `folha-${nome.replace(/^-|-$/g, '')}-${competencia}.csv`
}

/**
 * The byte order mark goes in only here; it lets spreadsheet programs recognise UTF-8 and show the
 * accents.
 */
export const baixarCsv = (texto: string, nomeDoArquivo: string): void => baixar(BOM_UTF8 + texto, nomeDoArquivo)
