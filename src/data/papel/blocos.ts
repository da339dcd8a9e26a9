import { diaBr } from '../calendario/textos'
import { formatarCentavos } from '../texto/dinheiro'
import { escaparHtml } from './html'

/*
 * Os blocos de que os corpos dos papéis são feitos. O que se chama "html" entra como está; todo o resto é texto puro e
 * sai escapado daqui.
 */

export type DensidadeDoPapel = 'confortavel' | 'media' | 'compacta'

/** Quanto mais linhas, mais apertado: assim um papel de uma folha continua numa folha. */
export function densidadePelasLinhas(linhas: number): DensidadeDoPapel {
  if (linhas <= 20) return 'confortavel'
  return linhas <= 36 ? 'media' : 'compacta'
}

/** O "R$" não fica numa linha e a quantia na outra. */
export const dinheiroDoPapel = (centavos: number): string => formatarCentavos(centavos).replace(' ', '\u00a0')
export const dataDoPapel = (dia: unknown): string => diaBr(dia) || '—'

export const secaoDoPapel = (titulo: string, html: string): string =>
  `<section class="secao">${titulo ? `<h2>${escaparHtml(titulo)}</h2>` : ''}${html}</section>`

export const notaDoPapel = (html: string, tom: 'neutro' | 'atencao' | 'ok' = 'neutro'): string =>
  `<div class="nota ${tom}">${html}</div>`

export interface DestaqueDoPapel {
  rotulo: string
  valor: string
  apoio?: string | null
  realce?: 'ok' | 'atencao'
}

const semQuebrarNoSinal = (valor: string) => (/^-R/.test(valor) ? ' style="white-space:nowrap"' : '')

export function destaquesDoPapel(itens: readonly DestaqueDoPapel[]): string {
  const caixas = itens.map(
    ({ rotulo, valor, apoio, realce }) =>
      `<div class="destaque${realce ? ` ${realce}` : ''}"><span>${escaparHtml(rotulo)}</span><b${semQuebrarNoSinal(valor)}>${escaparHtml(valor)}</b>${apoio ? `<small>${escaparHtml(apoio)}</small>` : ''}</div>`,
  )
  return caixas.length ? `<div class="destaques">${caixas.join('')}</div>` : ''
}

export interface ColunaDoPapel {
  cabecalho: string
  alinhamento?: 'direita' | 'centro'
  /** Largura de CSS: "14%". */
  largura?: string
}

export const colunaADireita = (cabecalho: string): ColunaDoPapel => ({ cabecalho, alinhamento: 'direita' })

const CLASSE_DO_ALINHAMENTO = { direita: 'dir', centro: 'cen' }

export const classeDoAlinhamento = (alinhamento: ColunaDoPapel['alinhamento']): string =>
  alinhamento ? ` class="${CLASSE_DO_ALINHAMENTO[alinhamento]}"` : ''

/** As linhas e o rodapé vêm prontos, em HTML; o cabeçalho se repete em cada página impressa. */
export function tabelaDoPapel(colunas: readonly ColunaDoPapel[], linhas: readonly string[], rodape?: string): string {
  const cabecalhos = colunas.map(({ cabecalho, alinhamento, largura }) => {
    const estilo = largura ? ` style="width:${escaparHtml(largura)}"` : ''
    return `<th${classeDoAlinhamento(alinhamento)}${estilo}>${escaparHtml(cabecalho)}</th>`
  })
  const pe = rodape ? `<tfoot>${rodape}</tfoot>` : ''
  return `<table class="dados"><thead><tr>${cabecalhos.join('')}</tr></thead><tbody>${linhas.join('')}</tbody>${pe}</table>`
}

export interface AssinanteDoPapel {
  nome?: string | null
  cargo?: string | null
  rubricaDataUrl?: string | null
  detalhes?: readonly (string | null | undefined)[]
  declaracao?: string | null
  rotuloVazio?: string | null
  dicaVazio?: string | null
  /** Quem pode responder a este papel pelo portal. */
  respondeNoPortal?: boolean
}

const linhaSeHouver = (classe: string, texto: string | null | undefined): string =>
  texto ? `<div class="${classe}">${escaparHtml(texto)}</div>` : ''

function blocoDeAssinatura(assinante: AssinanteDoPapel): string {
  const { nome, cargo, rubricaDataUrl, detalhes = [], declaracao, rotuloVazio, dicaVazio, respondeNoPortal } = assinante
  const declara = linhaSeHouver('declara', declaracao)
  if (!rubricaDataUrl)
    return `<div class="assin vazia${respondeNoPortal ? ' do-portal' : ''}">${declara}<div class="risco"></div><b>${escaparHtml(rotuloVazio || nome)}</b><div class="cargo">${escaparHtml(dicaVazio || 'assinatura, nome e cargo')}</div></div>`
  const linhas = detalhes.map(detalhe => linhaSeHouver('det', detalhe)).join('')
  return `<div class="assin feita"><img src="${escaparHtml(rubricaDataUrl)}" alt="assinatura"/>${declara}<b>${escaparHtml(nome)}</b>${linhaSeHouver('cargo', cargo)}${linhas}</div>`
}

export const assinaturasDoPapel = (assinantes: readonly AssinanteDoPapel[]): string =>
  `<div class="assinaturas">${assinantes.map(blocoDeAssinatura).join('')}</div>`

const DE_QUEM_RESPONDE =
  /(<div class="assin )vazia do-portal(">.*?)<div class="risco"><\/div>(<b>.*?<\/b>)<div class="cargo">.*?<\/div>/gs

/** O papel com o que a pessoa respondeu no portal, no lugar em que assinaria. */
export function comARespostaNoPapel(html: string, linhas: readonly string[]): string {
  const resposta = linhas.map(linha => linhaSeHouver('det', linha)).join('')
  return html.replace(DE_QUEM_RESPONDE, (_, abre, declara, nome) => `${abre}feita${declara}${nome}${resposta}`)
}

export interface LugarNoPapel {
  /** "assinatura_1", "assinatura_2"… */
  marca: string
  nome: string
  dica: string
}

/** Áreas vazias que a assinatura eletrônica preenche depois; o PDF mede onde cada uma caiu. */
export function lugaresDeAssinatura(lugares: readonly LugarNoPapel[]): string {
  const blocos = lugares.map(
    ({ marca, nome, dica }) =>
      `<div class="lugar-assin"><div class="area" data-lugar="${escaparHtml(marca)}"></div><div class="risco"></div><b>${escaparHtml(nome)}</b><div class="cargo">${escaparHtml(dica)}</div></div>`,
  )
  return blocos.length ? `<div class="lugares-assin" data-lugar-bloco="">${blocos.join('')}</div>` : ''
}
