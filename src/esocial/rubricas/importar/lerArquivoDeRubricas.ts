/*
 * Reads a rubricas file chosen by the user and returns its rows in one common form, whatever the
 * format. The file extension picks the reader: spreadsheet, S-1010 XML or .cds export. A refusal
 * comes back as ok false with a motivo, and a reader that throws is turned into the same shape.
 * For spreadsheets the raw cells and the proposed columns come along too, so the rows can be read
 * again with other columns without opening the file.
 */
import { lerPlanilhaDePessoas } from '@/cadastro/importacao/lerPlanilha'
import { lerExportacaoAlterdata } from '@/convencoes/rubricas/importar/lerExportacaoAlterdata'
import { type ColunasDasRubricas, lerPlanilhaDeRubricas } from '@/convencoes/rubricas/importar/lerPlanilhaDeRubricas'
import { lerXmlDoS1010 } from '@/convencoes/rubricas/importar/lerXmlDoS1010'
import { rubricasDaExportacaoAlterdata } from '@/convencoes/rubricas/importar/rubricasDaExportacaoAlterdata'
import { type Leitura, LIMITE_DO_ARQUIVO, type LinhaDeImportacao } from '@/convencoes/rubricas/importar/tipos'
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { normalizarTexto } from '@/data/texto/basico'
import { PROGRAMA_DE_FORA } from '@/folha/programaDeFora'

export interface PlanilhaDeRubricas {
  cabecalhos: string[]
  /** Com as vazias no lugar: a de lugar 0 é a linha 1. */
  celulas: string[][]
  colunas: ColunasDasRubricas
}

export interface ArquivoDeRubricas {
  tipo: 'planilha' | 'xml' | 'alterdata'
  linhas: LinhaDeImportacao[]
  planilha?: PlanilhaDeRubricas
}

/** Na ordem em que tomam as colunas: "Código da natureza" não é o código. */
export const COLUNAS_DA_PLANILHA: [keyof ColunasDasRubricas, rotulo: string, RegExp][] = [
  ['natureza', 'Natureza', /natureza|natrubr|tabela 0?3/],
  ['inss', 'INSS', /inss|previd|inccp/],
  ['irrf', 'IRRF', /irrf|\bir\b|renda/],
  ['fgts', 'FGTS', /fgts/],
  ['tipo', 'Tipo', /tipo|tprubr/],
  ['observacao', 'Observação', /^obs/],
  ['codigo', 'Código', /^cod|^numero/],
  ['descricao', 'Nome', /descri|nome|dscrubr|rubrica|evento|verba/],
]

/**
 * Gives each field the first free header that matches it, in the order of the list. With "Código
 * da natureza", "Código" and "Nome", natureza takes 0; codigo also matches 0, finds it taken and
 * gets 1; descricao gets 2. A field with no match stays absent.
 */
function proporColunas(cabecalhos: readonly string[]): ColunasDasRubricas {
  const colunas: ColunasDasRubricas = {}
  for (const [campo, , titulo] of COLUNAS_DA_PLANILHA) {
    const lugar = cabecalhos.findIndex(
      (texto, i) => titulo.test(normalizarTexto(texto)) && !Object.values(colunas).includes(i),
    )
    if (lugar >= 0) colunas[campo] = lugar
  }
  return colunas
}

/**
 * Reads the rows again from the raw cells. useImportacao calls it when the user changes the
 * columns, so planilha and linhas change together.
 */
export const comAsColunas = (planilha: PlanilhaDeRubricas) => ({
  planilha,
  linhas: lerPlanilhaDeRubricas(planilha.celulas, planilha.colunas, 1),
})

type Leitor = (arquivo: File) => Promise<Leitura<ArquivoDeRubricas>>

const daPlanilha: Leitor = async arquivo => {
  const { colunas, linhas, numerosDasLinhas, abas, nomeAba } = await lerPlanilhaDePessoas(arquivo)
  const cabecalhos = colunas.map(({ cabecalho }) => cabecalho)
  // Puts the rows back at their sheet positions, filling the gaps with empty ones. If the numbers
  // are 2, 3 and 5, celulas has five places: 0 and 3 are empty, and row 5 sits at index 4. The
  // length comes from the last number, so the numbers must be in ascending order.
  const porNumero = new Map(numerosDasLinhas.map((numero, i) => [numero, linhas[i]!]))
  const celulas = Array.from({ length: numerosDasLinhas.at(-1) ?? 0 }, (_, i) => porNumero.get(i + 1) ?? [])
  const avisos = abas.length > 1 ? [`A planilha tem ${abas.length} abas: foi lida só a primeira ("${nomeAba}").`] : []
  return {
    ok: true,
    tipo: 'planilha',
    avisos,
    ...comAsColunas({ cabecalhos, celulas, colunas: proporColunas(cabecalhos) }),
  }
}

const doXml: Leitor = async arquivo => {
  const lido = lerXmlDoS1010(decodificarTexto(await arquivo.arrayBuffer()))
  return lido.ok
    ? { ...lido, tipo: 'xml', avisos: [`${lido.eventos} evento(s) de rubrica no arquivo.`, ...lido.avisos] }
    : lido
}

const daExportacao: Leitor = async arquivo => {
  const lido = lerExportacaoAlterdata(await arquivo.arrayBuffer())
  if (!lido.ok) return lido
  const { tabela, registros, avisos } = lido
  // Another table gives a warning and not a refusal; a file that does not name its table gives
  // neither.
  const deOutra =
    tabela && tabela !== 'WDP_EVENTOS'
      ? [
          `O arquivo é da tabela ${tabela} do ${PROGRAMA_DE_FORA}, não da de eventos (WDP_EVENTOS) — confira se exportou o arquivo certo.`,
        ]
      : []
  return {
    ok: true,
    tipo: 'alterdata',
    linhas: rubricasDaExportacaoAlterdata(registros),
    avisos: [...avisos, ...deOutra],
  }
}

const LEITORES: Readonly<Record<string, Leitor>> = {
  '.xlsx': daPlanilha,
  '.xls': daPlanilha,
  '.csv': daPlanilha,
  '.xml': doXml,
  '.cds': daExportacao,
}

/**
 * Taken from the readers' keys, so the file picker offers the same extensions that the lookup
 * accepts.
 */
export const EXTENSOES = Object.keys(LEITORES).join(',')

const MB = 1024 * 1024

export const lerArquivoDeRubricas: Leitor = async arquivo => {
  const recusa = (motivo: string) => ({ ok: false as const, motivo })
  // The name is lowercased first, so "TABELA.XLSX" finds ".xlsx". A name without an extension
  // finds no reader and is refused.
  const ler = LEITORES[/\.\w+$/.exec(arquivo.name.toLowerCase())?.[0] ?? '']
  if (!ler)
    return recusa(
      `Este tipo de arquivo não é aceito. Use planilha (.xlsx, .xls, .csv), o XML do S-1010 (.xml) ou o arquivo de eventos do ${PROGRAMA_DE_FORA} (.cds).`,
    )
  // Checked before reading, so a huge file is not loaded into memory. A file of exactly the limit
  // passes; 2621440 bytes would be written as "2,5 MB".
  if (arquivo.size > LIMITE_DO_ARQUIVO)
    return recusa(
      `O arquivo tem ${(arquivo.size / MB).toFixed(1).replace('.', ',')} MB — o limite é ${LIMITE_DO_ARQUIVO / MB} MB. Uma tabela de rubricas tem bem menos que isso.`,
    )
  // The readers are async, so whatever they throw arrives here as a rejection and becomes a motivo
  // for the screen.
  return ler(arquivo).catch(erro =>
    recusa(`O arquivo não pôde ser lido (${erro?.message || 'formato desconhecido'}). Nada foi importado.`),
  )
}
