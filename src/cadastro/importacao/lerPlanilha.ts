import { type Celula, centavosDaCelula, textoDaCelula } from '@/data/planilha/celula'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { adivinharCampo, campoDitoPeloTitulo, lerTitulo, type Palpite } from './adivinharCampo'
import type { CampoDaPlanilha } from './camposDaPlanilha'

export interface ColunaDaPlanilha extends Palpite {
  /** A posição, desde 0. */
  indice: number
  cabecalho: string
  /** Até três valores, para a pessoa reconhecer a coluna. */
  amostras: string[]
}

export interface PlanilhaDePessoas {
  colunas: ColunaDaPlanilha[]
  /** Uma lista de textos por linha, todas com a largura do cabeçalho. */
  linhas: string[][]
  /** O número de cada uma na planilha, como a pessoa o vê. */
  numerosDasLinhas: number[]
  totalLinhas: number
  nomeAba: string
  abas: string[]
}

const LINHAS_COM_CABECALHO = 10
const LINHAS_COM_AMOSTRAS = 40

/** O único número com decimais de uma ficha é o salário. */
const emTexto = (celula: Celula): string =>
  textoDaCelula(
    typeof celula === 'number' && !Number.isInteger(celula) ? centavosDaCelula(celula) / 100 : celula,
  ).trim()

const ehTitulo = (celula: string) => celula !== '' && !/^[\d.,/-]+$/.test(celula)

const dizDoisCampos = (linha: readonly string[]): boolean =>
  new Set(linha.map(campoDitoPeloTitulo).filter(Boolean)).size >= 2

/**
 * Um cabeçalho tem pelo menos dois títulos. Antes dele um relatório põe linhas que também os têm ("Emissão: …" e
 * "Página 1", ou "Contrato" por cima de três colunas): vale primeiro a que diz o nome dos campos.
 */
function lugarDoCabecalho(linhas: readonly string[][]): number {
  const comTitulos = linhas.slice(0, LINHAS_COM_CABECALHO).filter(linha => linha.filter(ehTitulo).length >= 2)
  const cabecalho = comTitulos.find(dizDoisCampos) ?? comTitulos[0]
  return cabecalho ? linhas.indexOf(cabecalho) : 0
}

/** Duas colunas não trazem o mesmo campo: fica a de mais confiança e, empatadas, a da esquerda. */
function umaPorCampo(colunas: readonly ColunaDaPlanilha[]): ColunaDaPlanilha[] {
  // Uma folha de pagamento tem muitas colunas de dinheiro: nenhuma toma o lugar da que se chama "Salário".
  const forca = ({ cabecalho, campo, confianca }: ColunaDaPlanilha) =>
    campoDitoPeloTitulo(cabecalho) === campo ? 1 + confianca : confianca
  const donas = new Map<string, ColunaDaPlanilha>()
  for (const coluna of colunas) {
    const dona = donas.get(coluna.campo)
    if (!dona || forca(coluna) > forca(dona)) donas.set(coluna.campo, coluna)
  }
  return colunas.map(coluna => (donas.get(coluna.campo) === coluna ? coluna : { ...coluna, campo: 'ignorar' }))
}

const EH_DIGITO = /^(?:dig|digito|dv|dac)\b/
const COM_DIGITO: ReadonlySet<string> = new Set<CampoDaPlanilha>(['agencia', 'conta'])

/** Há programas que põem o dígito da agência e o da conta na coluna seguinte: sem ele, o dinheiro vai para outra conta. */
function juntarDigitos(titulos: readonly string[], linhas: readonly string[][]): string[][] {
  const campos = titulos.map(titulo => adivinharCampo(titulo, []).campo)
  const temODigitoAoLado = campos.map((campo, i) => {
    const seguinte = campos[i + 1]
    const eDela = seguinte === 'ignorar' || seguinte === campo
    return COM_DIGITO.has(campo) && eDela && EH_DIGITO.test(lerTitulo(titulos[i + 1] ?? ''))
  })
  return linhas.map(linha =>
    linha.map((celula, i) => {
      const digito = temODigitoAoLado[i] && celula && !celula.includes('-') && linha[i + 1]
      return digito ? `${celula}-${digito}` : celula
    }),
  )
}

export async function lerPlanilhaDePessoas(arquivo: Blob): Promise<PlanilhaDePessoas> {
  const { linhas: cruas, nomeAba, abas } = await lerPlanilha(arquivo)
  const limpas = cruas.map(linha => linha.map(emTexto))
  const lugar = lugarDoCabecalho(limpas)
  const largura = Math.max(0, ...limpas.slice(lugar).map(linha => linha.findLastIndex(celula => celula !== '') + 1))
  const acertar = (linha: readonly string[] = []) => Array.from({ length: largura }, (_, i) => linha[i] ?? '')
  const numerosDasLinhas = limpas.flatMap((linha, i) => (i > lugar && linha.some(Boolean) ? [i + 1] : []))
  const titulos = acertar(limpas[lugar])
  const linhas = juntarDigitos(
    titulos,
    numerosDasLinhas.map(numero => acertar(limpas[numero - 1])),
  )

  const colunas = titulos.map((titulo, indice): ColunaDaPlanilha => {
    const celulas = linhas.map(linha => linha[indice] ?? '')
    const doComeco = celulas.slice(0, LINHAS_COM_AMOSTRAS)
    const amostras = (doComeco.some(Boolean) ? doComeco : celulas).filter(Boolean).slice(0, 8)
    const palpite = adivinharCampo(titulo, amostras)
    return { ...palpite, indice, cabecalho: titulo || `Coluna ${indice + 1}`, amostras: amostras.slice(0, 3) }
  })
  return { colunas: umaPorCampo(colunas), linhas, numerosDasLinhas, totalLinhas: linhas.length, nomeAba, abas }
}
