import { somaDe } from '@/data/empresa/somaDe'
import { dinheiroDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { CORES, celulasDeNumeros, naCor } from '@/data/papel/celulas'
import { escaparHtml } from '@/data/papel/html'
import { notaDosAvisos } from '@/data/papel/papelFinanceiro'
import { daPrimeiraAUltima, type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { ehColunaDoPeriodo } from '../demonstrativos/motor/colunas'
import type {
  Analises,
  CelulaDoDemonstrativo,
  Demonstrativo,
  LinhaDoDemonstrativo,
} from '../demonstrativos/motor/tipos'
import { colunasPorFolha, MM_DA_QUANTIA } from './colunasPorFolha'

interface DemonstrativoGerencial extends RecorteDoRelatorio {
  demonstrativo: Pick<Demonstrativo, 'colunas' | 'avisos'>
  linhas: readonly LinhaDoDemonstrativo[]
  mostrar: Analises
  titulo: string
  relatorio: string
}

const MM_DO_PERCENTUAL = 12
const DISCRETA = `color:${CORES.cinza};font-style:italic`

const ESTILOS: Partial<Record<LinhaDoDemonstrativo['tipo'], string>> = {
  total: 'font-weight:700;background:#f1f5f9',
  grupo: 'font-weight:700',
  saldo: 'font-weight:700',
  indicador: DISCRETA,
  informativo: DISCRETA,
}

const COM_UMA_CASA = new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 1 })
const percentual = (numero: number | null) => (numero == null ? '' : `${COM_UMA_CASA.format(numero)}%`)
const quantia = (centavos: number | null) => (centavos == null ? '' : dinheiroDoPapel(centavos))

const ANALISES: {
  chave: keyof Analises
  cabecalho: string
  mm: number
  texto: (celula: CelulaDoDemonstrativo) => string
}[] = [
  { chave: 'av', cabecalho: 'AV%', mm: MM_DO_PERCENTUAL, texto: ({ av }) => percentual(av) },
  { chave: 'ah', cabecalho: 'AH%', mm: MM_DO_PERCENTUAL, texto: ({ ah }) => percentual(ah) },
  { chave: 'orcado', cabecalho: 'Orçado', mm: MM_DA_QUANTIA, texto: ({ orcadoCentavos }) => quantia(orcadoCentavos) },
  { chave: 'orcado', cabecalho: 'Desvio', mm: MM_DA_QUANTIA, texto: ({ desvioCentavos }) => quantia(desvioCentavos) },
]

function linhaDaConta({ codigo, nome, nivel, tipo, celulas }: LinhaDoDemonstrativo, analises: typeof ANALISES): string {
  const numeros = celulas.flatMap(celula => {
    if (tipo === 'indicador') return [percentual(celula.pct), ...analises.map(() => '')]
    const valor = dinheiroDoPapel(celula.valorCentavos)
    const prejuizo = tipo === 'total' && celula.valorCentavos < 0
    return [prejuizo ? naCor(CORES.vermelho, valor) : valor, ...analises.map(({ texto }) => texto(celula))]
  })
  const conta = `<td>${naCor(CORES.cinza, escaparHtml(codigo))}</td><td>${'&nbsp;'.repeat(2 * nivel)}${escaparHtml(nome)}</td>`
  return `<tr style="${ESTILOS[tipo] ?? ''}">${conta}${celulasDeNumeros(numeros)}</tr>`
}

function tabelaDasColunas(lugares: number[], dados: DemonstrativoGerencial, analises: typeof ANALISES): string {
  const dosNumeros = lugares
    .flatMap(i => [dados.demonstrativo.colunas[i]!.rotulo, ...analises.map(({ cabecalho }) => cabecalho)])
    .map(cabecalho => ({ cabecalho, alinhamento: 'direita' as const }))
  const linhas = dados.linhas.map(linha =>
    linhaDaConta({ ...linha, celulas: lugares.map(i => linha.celulas[i]!) }, analises),
  )
  return secaoDoPapel('', tabelaDoPapel([{ cabecalho: 'Cód.' }, { cabecalho: 'Conta' }, ...dosNumeros], linhas))
}

export function papelDemonstrativoGerencial(dados: DemonstrativoGerencial): string {
  const { demonstrativo, mostrar, titulo, relatorio } = dados
  const { colunas, avisos } = demonstrativo
  const analises = ANALISES.filter(({ chave }) => mostrar[chave])
  const { blocos, orientacao } = colunasPorFolha([...colunas.keys()], MM_DA_QUANTIA + somaDe(analises, ({ mm }) => mm))
  return relatorioDeLista(dados, {
    relatorio,
    titulo,
    tituloJanela: `${titulo} — relatório`,
    destaques: [],
    orientacao,
    identificacao: daPrimeiraAUltima(colunas.filter(ehColunaDoPeriodo).map(({ rotulo }) => rotulo)),
    corpo: blocos.map(lugares => tabelaDasColunas(lugares, dados, analises)).join('') + notaDosAvisos(avisos),
  })
}
