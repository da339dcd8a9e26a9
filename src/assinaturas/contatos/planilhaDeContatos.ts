import { normalizarTexto } from '@/data/texto/basico'
import { celularNormalizado } from '../envelope/contatos'

export interface LinhaDaPlanilha {
  /** O número dela no arquivo, a partir de 1. */
  linha: number
  /** A coluna → o que está na célula. */
  valores: Readonly<Record<string, string>>
}

export interface ProblemaDaPlanilha {
  /** Nula quando é do arquivo inteiro. */
  linha: number | null
  motivo: string
}

export interface PlanilhaDeContatos {
  colunas: string[]
  linhas: LinhaDaPlanilha[]
  problemas: ProblemaDaPlanilha[]
}

const OUTROS_NOMES: Readonly<Record<string, string>> = { e_mail: 'email', telefone: 'celular', whatsapp: 'celular' }

function chaveDaColuna(titulo: string): string {
  const chave = normalizarTexto(titulo)
    .replace(/[^a-z\d_]/g, '_')
    .replace(/_+/g, '_')
    .replace(/^_|_$/g, '')
  return OUTROS_NOMES[chave] ?? chave
}

/** O último é o do que se copia de uma planilha e se cola. */
const SEPARADORES = [';', ',', '\t']

const quantos = (texto: string, letra: string) => texto.split(letra).length - 1

/** Nulo quando as aspas da última célula não fecham: o resto dela está na linha de baixo. */
function celulas(texto: string, separador: string): string[] | null {
  const lidas: string[] = []
  let celula = ''
  let entreAspas = false
  for (let i = 0; i < texto.length; i++) {
    const letra = texto[i]!
    if (letra === '"' && entreAspas && texto[i + 1] === '"') {
      celula += letra
      i++
    } else if (letra === '"') entreAspas = !entreAspas
    else if (letra === separador && !entreAspas) {
      lidas.push(celula.trim())
      celula = ''
    } else celula += letra
  }
  return entreAspas ? null : [...lidas, celula.trim()]
}

/** "Telefone" e "WhatsApp" são a mesma coluna: a célula vazia, ou o telefone fixo, não apaga o celular da outra. */
function valoresDa(linha: readonly string[], colunas: readonly string[]): Record<string, string> {
  const valores: Record<string, string> = {}
  for (const [i, coluna] of colunas.entries()) {
    const antes = valores[coluna] ?? ''
    const agora = linha[i] ?? ''
    const ficaAAntiga = !agora || (celularNormalizado(antes) && !celularNormalizado(agora))
    valores[coluna] = ficaAAntiga ? antes : agora
  }
  return valores
}

function problemaDaLinha(linha: number, { nome, email, celular }: LinhaDaPlanilha['valores']): string | null {
  if (!nome) return `Linha ${linha}: sem nome.`
  return email || celular ? null : `Linha ${linha} (${nome}): sem e-mail nem celular.`
}

/** Pessoas de um CSV, com quem não entra e por quê. */
export function lerPlanilhaDeContatos(texto: string): PlanilhaDeContatos {
  const escritas = texto
    .replace(/^\uFEFF/, '')
    .split(/\r\n?|\n/)
    .map((conteudo, i) => ({ linha: i + 1, conteudo }))
    .filter(({ conteudo }) => conteudo.trim())
  const [cabecalho, ...resto] = escritas
  const soProblema = (linha: number | null, motivo: string) => ({
    colunas: [],
    linhas: [],
    problemas: [{ linha, motivo }],
  })
  if (!cabecalho) return soProblema(null, 'A planilha está vazia.')

  const separador = SEPARADORES.reduce((melhor, outro) =>
    quantos(cabecalho.conteudo, outro) > quantos(cabecalho.conteudo, melhor) ? outro : melhor,
  )
  const colunas = celulas(cabecalho.conteudo, separador)?.map(chaveDaColuna) ?? []
  if (!colunas.includes('nome')) return soProblema(cabecalho.linha, 'Falta a coluna "nome" no cabeçalho.')
  if (!resto.length) return soProblema(null, 'A planilha só tem o cabeçalho — nenhuma pessoa.')

  const linhas: LinhaDaPlanilha[] = []
  const problemas: ProblemaDaPlanilha[] = []
  for (const { linha, conteudo } of resto) {
    const lidas = celulas(conteudo, separador)
    const valores = lidas && valoresDa(lidas, colunas)
    const motivo = valores
      ? problemaDaLinha(linha, valores)
      : `Linha ${linha}: uma célula tem quebra de linha dentro das aspas. Tire a quebra e envie de novo.`
    if (motivo) problemas.push({ linha, motivo })
    else if (valores) linhas.push({ linha, valores })
  }
  return { colunas: [...new Set(colunas)].filter(Boolean), linhas, problemas }
}
