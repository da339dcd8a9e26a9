/*
 * Supplies the pieces shared by financial papers: the brand, the footer, notes, and table rows for
 * values and totals. Amounts come in cents, and plain texts are escaped here before they join the
 * markup, so callers pass them raw.
 */
import { dataHoraBrAs } from '../calendario/textos'
import { formatarCnpj } from '../texto/documento'
import { formatarPercentual } from '../texto/numeros'
import { assinaturasDoPapel, type ColunaDoPapel, dinheiroDoPapel, notaDoPapel } from './blocos'
import type { DesenharAssinatura } from './corpo'
import { escaparHtml } from './html'
import { corPadraoDaMarca, type MarcaDoPapel } from './layouts'
import { letraMiuda } from './tabelaDeRegistros'

export const COR_DO_QUITADO = '#059669'

/**
 * The default colour counts as no choice in marcaComIdentidade, which replaces it with the company
 * identity's colour when there is one.
 */
export const marcaDoPapelFinanceiro = (empresa?: { nome?: string; cnpj?: string } | null): MarcaDoPapel => ({
  empresa: empresa?.nome || 'Empresa',
  cor: corPadraoDaMarca,
  sublinha: empresa?.cnpj ? `CNPJ ${formatarCnpj(empresa.cnpj)}` : null,
})

export const agoraNoPapel = (): string => dataHoraBrAs(Date.now())

/**
 * Keeps what comes before " às " in the text of agoraNoPapel, so it depends on dataHoraBrAs
 * writing that separator. Without it, the whole text would come back.
 */
export const diaDaGeracao = (): string => agoraNoPapel().split(' às ')[0]!

export const rodapeDoPapelFinanceiro = (texto?: string): string =>
  `${texto ? `${escaparHtml(texto)} · ` : ''}Gerado em ${agoraNoPapel()} pelo sistema — confira sempre contra o extrato bancário.`

export const notaDoRecorte = (filtros: readonly string[]): string =>
  notaDoPapel(`<b>Recorte deste relatório:</b> ${filtros.map(escaparHtml).join(' · ')}`)

/**
 * With no warnings it returns an empty string, so no empty note is drawn.
 */
export const notaDosAvisos = (avisos: readonly string[] = []): string =>
  avisos.length ? notaDoPapel(avisos.map(escaparHtml).join('<br>'), 'atencao') : ''

export const percentualDoPapel = (numero: number): string => formatarPercentual(numero, 1)

/** O cabeçalho das tabelas feitas de `linhaDeValor`. */
export const colunasDeValor = (rotulo = 'Item'): ColunaDoPapel[] => [
  { cabecalho: rotulo },
  { cabecalho: 'Valor', alinhamento: 'direita', largura: '30%' },
]

/**
 * The rows have two cells and must go under the two columns of colunasDeValor.
 */
export const linhaDeValor = (rotulo: string, centavos: number): string =>
  `<tr><td>${escaparHtml(rotulo)}</td><td class="dir">${dinheiroDoPapel(centavos)}</td></tr>`

/** Os acréscimos e abatimentos que houve. */
export const linhasDosAjustes = (ajustes: Record<string, number>): string[] =>
  Object.entries(ajustes).flatMap(([rotulo, centavos]) => (centavos ? linhaDeValor(rotulo, centavos) : []))

export const linhaDeTotal = (rotulo: string, centavos: number): string =>
  `<tr><td><b>${escaparHtml(rotulo)}</b></td><td class="dir"><b>${dinheiroDoPapel(centavos)}</b></td></tr>`

export const nomeComApoio = (nome: string | null | undefined, apoio?: string | null): string =>
  `<b>${escaparHtml(nome)}</b>${letraMiuda(apoio)}`

/**
 * Wraps the single signer in a list, because assinaturasDoPapel draws a group.
 */
export const assinaturaDoBloco: DesenharAssinatura = assinante => assinaturasDoPapel([assinante])
