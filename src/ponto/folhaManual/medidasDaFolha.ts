import { noIntervalo } from '@/data/texto/numeros'

/** Em milímetros: o que sobra para os dias sob um cabeçalho comum. */
const ALTURA_DOS_DIAS = 140
const TOPO_COMUM = 26
const EMPRESA_COMUM = 4.3 + 2 * 3.3

const linhasDe = (texto: string, largura: number): number => Math.max(1, Math.ceil(texto.trim().length / largura))

/** O mês tem de caber numa página: as linhas cedem ao cabeçalho e ao rodapé. */
export function alturaDaLinhaDaFolha(
  linhas: number,
  layout?: { topoMm?: number; rodapeMm?: number } | null,
  extraMm = 0,
): number {
  const topo = Math.max(0, noIntervalo(layout?.topoMm ?? TOPO_COMUM, 0, 35) - TOPO_COMUM)
  const rodape = noIntervalo(layout?.rodapeMm ?? 0, 0, 20)
  const extra = Number.isFinite(extraMm) ? Math.max(0, extraMm) : 0
  const altura = (ALTURA_DOS_DIAS - topo - rodape - extra) / Math.max(1, Math.round(linhas))
  return Math.round(noIntervalo(altura, 3.4, 7.5) * 100) / 100
}

export interface TextosDoCabecalho {
  /** O cabeçalho é o desenhado pela empresa, de altura fixa. */
  comLayout: boolean
  razao: string
  endereco: string
  temCnpj: boolean
  nome: string
  posto: string
  funcao: string
}

/** O que é comprido sai em letra menor. */
export const textosLongos = ({ comLayout, razao, endereco, nome, posto, funcao }: TextosDoCabecalho) => ({
  razao: !comLayout && razao.length > 90,
  endereco: !comLayout && endereco.length > 110,
  identificacao: nome.length > 60 || posto.length > 70 || funcao.length > 36,
})

export function alturaExtraDoCabecalho(textos: TextosDoCabecalho): number {
  const { comLayout, razao, endereco, temCnpj, nome, posto, funcao } = textos
  const longo = textosLongos(textos)
  const daRazao = longo.razao ? linhasDe(razao, 52) * 3.7 : linhasDe(razao, 44) * 4.3
  const linhasDoEndereco = endereco.trim() ? linhasDe(endereco, longo.endereco ? 80 : 68) : 0
  const doEndereco = (Number(temCnpj) + linhasDoEndereco) * (longo.endereco ? 3 : 3.3)
  const daEmpresa = comLayout ? 0 : Math.max(0, daRazao + doEndereco - EMPRESA_COMUM)
  const [porNome, porPosto, porFuncao, linhaMm] = longo.identificacao ? [52, 30, 20, 2.9] : [44, 26, 17, 3.3]
  const aMais = linhasDe(nome, porNome) - 1 + Math.max(linhasDe(posto, porPosto), linhasDe(funcao, porFuncao), 2) - 2
  return Math.round((daEmpresa + aMais * linhaMm) * 10) / 10
}
