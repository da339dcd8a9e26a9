/** Como as etiquetas se repetem na folha; tudo em milímetros. */
export interface FormatoDeEtiqueta {
  /** A folha, ou a largura e a altura de um rolo. */
  folha: 'letter' | 'a4' | [largura: number, altura: number]
  largura: number
  altura: number
  colunas: number
  linhas: number
  margemSuperior: number
  margemEsquerda: number
  espacoEntreColunas: number
  espacoEntreLinhas: number
}

export interface ModeloDeEtiqueta extends FormatoDeEtiqueta {
  id: string
  nome: string
  descricao: string
  /** O lado do código QR. */
  qr: number
  /** A margem de dentro, e o espaço entre o QR e o texto. */
  respiro: number
  /** Em pontos, como as outras letras. */
  fonteNome: number
  fonteCodigo: number
  fonteLocal: number
}

/** Uma etiqueta por página, como as impressoras térmicas pedem. */
export const rolo = (largura: number, altura: number): FormatoDeEtiqueta => ({
  folha: [largura, altura],
  largura,
  altura,
  colunas: 1,
  linhas: 1,
  margemSuperior: 0,
  margemEsquerda: 0,
  espacoEntreColunas: 0,
  espacoEntreLinhas: 0,
})

export const MODELOS_DE_ETIQUETA: readonly [ModeloDeEtiqueta, ...ModeloDeEtiqueta[]] = [
  {
    id: 'pimaco6180',
    nome: 'Pimaco 6180 / 6080',
    descricao: '30 por folha carta · 66,7 × 25,4 mm',
    folha: 'letter',
    largura: 66.7,
    altura: 25.4,
    colunas: 3,
    linhas: 10,
    margemSuperior: 12.7,
    margemEsquerda: 4.8,
    espacoEntreColunas: 3.2,
    espacoEntreLinhas: 0,
    qr: 21,
    respiro: 2.2,
    fonteNome: 8,
    fonteCodigo: 7,
    fonteLocal: 6,
  },
  {
    id: 'a4grande',
    nome: 'A4 grande',
    descricao: '10 por folha A4 · 99 × 57 mm',
    folha: 'a4',
    largura: 99,
    altura: 57,
    colunas: 2,
    linhas: 5,
    margemSuperior: 6,
    margemEsquerda: 4.75,
    espacoEntreColunas: 2.5,
    espacoEntreLinhas: 0,
    qr: 40,
    respiro: 4,
    fonteNome: 13,
    fonteCodigo: 10,
    fonteLocal: 8,
  },
  {
    id: 'termica5030',
    nome: 'Térmica 50 × 30 mm',
    descricao: 'Rolo de impressora térmica · uma por página',
    ...rolo(50, 30),
    qr: 24,
    respiro: 2,
    fonteNome: 7.5,
    fonteCodigo: 6.5,
    fonteLocal: 5.5,
  },
]

export const modeloDeEtiqueta = (id: string): ModeloDeEtiqueta =>
  MODELOS_DE_ETIQUETA.find(modelo => modelo.id === id) ?? MODELOS_DE_ETIQUETA[0]

export const etiquetasPorFolha = ({ colunas, linhas }: FormatoDeEtiqueta): number => colunas * linhas

/** Quantas etiquetas da primeira folha já foram usadas; a posição conta de 1. */
function usadas(folha: FormatoDeEtiqueta, primeiraPosicao: number): number {
  const inteira = Math.trunc(primeiraPosicao) || 1
  return Math.min(Math.max(inteira, 1), etiquetasPorFolha(folha)) - 1
}

export const folhasNecessarias = (folha: FormatoDeEtiqueta, quantidade: number, primeiraPosicao: number): number =>
  quantidade > 0 ? Math.ceil((usadas(folha, primeiraPosicao) + quantidade) / etiquetasPorFolha(folha)) : 0

/** A página, a partir de 0, e o canto da etiqueta nela. */
export function posicaoDaEtiqueta(
  folha: FormatoDeEtiqueta,
  indice: number,
  primeiraPosicao: number,
): { pagina: number; x: number; y: number } {
  const lugar = usadas(folha, primeiraPosicao) + indice
  const naPagina = lugar % etiquetasPorFolha(folha)
  const coluna = naPagina % folha.colunas
  const linha = Math.floor(naPagina / folha.colunas)
  return {
    pagina: Math.floor(lugar / etiquetasPorFolha(folha)),
    x: folha.margemEsquerda + coluna * (folha.largura + folha.espacoEntreColunas),
    y: folha.margemSuperior + linha * (folha.altura + folha.espacoEntreLinhas),
  }
}
