/*
 * Produces complete sample pages in three generic formats, so a layout can be seen without real
 * data. A request names the format and the brand; the matching body is built and combined with
 * default title, number and seal into the object that montarPapel renders. A separate wrapper runs
 * any paper builder and turns a failure into a readable page.
 */
import {
  assinaturasDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import { montarPapel, type Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'

/**
 * Each value needs a body in MIOLOS, which the Record type enforces, and an entry in
 * FORMATOS_DO_EXEMPLO to be offered as a choice.
 */
export type FormatoDoExemplo = 'lista' | 'documento' | 'fatura'

export const FORMATOS_DO_EXEMPLO: readonly { valor: FormatoDoExemplo; rotulo: string; titulo: string }[] = [
  { valor: 'lista', rotulo: 'Relatório', titulo: 'Relatório com tabela' },
  { valor: 'documento', rotulo: 'Termo', titulo: 'Documento com assinaturas' },
  { valor: 'fatura', rotulo: 'Fatura', titulo: 'Fatura ou recibo' },
]

/**
 * The people column gives each post its index plus 2, so six posts make 2+3+4+5+6+7 = 27, the
 * figure written by hand in the highlight and the total row. Adding or removing a post means
 * updating those by hand.
 */
const POSTOS = ['Portaria principal', 'Estacionamento', 'Recepção', 'Ronda externa', 'Depósito', 'Guarita dos fundos']

/**
 * direita is the index of the first right-aligned cell: with 2, the first two cells stay left and
 * the rest get the class. Cells are escaped here, so callers pass plain text and not markup.
 */
const linha = (celulas: readonly string[], direita: number) =>
  `<tr>${celulas.map((celula, i) => `<td${i >= direita ? ' class="dir"' : ''}>${escaparHtml(celula)}</td>`).join('')}</tr>`

const lista = (): string =>
  destaquesDoPapel([
    { rotulo: 'Postos', valor: String(POSTOS.length) },
    { rotulo: 'Pessoas', valor: '27' },
    { rotulo: 'Horas', valor: '4.860' },
  ]) +
  secaoDoPapel(
    'Postos do mês',
    tabelaDoPapel(
      [
        { cabecalho: 'Posto' },
        { cabecalho: 'Escala' },
        { cabecalho: 'Pessoas', alinhamento: 'direita' },
        { cabecalho: 'Horas', alinhamento: 'direita' },
      ],
      POSTOS.map((posto, i) => linha([posto, i % 2 ? '5x2' : '12x36', String(i + 2), String(360 + i * 90)], 2)),
      linha(['Total', '', '27', '4.860'], 2),
    ),
  )

/**
 * The paragraphs are written as HTML and go in as they are, unlike table cells, which linha
 * escapes.
 */
const termo = (): string =>
  secaoDoPapel(
    'Objeto',
    '<p>Este termo registra a entrega do posto e dos equipamentos listados, conferidos pelas duas partes.</p><p>Cada parte fica com uma via assinada.</p>',
  ) +
  notaDoPapel('O texto deste exemplo não vale como documento.') +
  assinaturasDoPapel([
    { rotuloVazio: 'Pela empresa', dicaVazio: 'assinatura, nome e cargo' },
    { rotuloVazio: 'Pelo cliente', dicaVazio: 'assinatura, nome e cargo' },
  ])

/**
 * The rows, the highlight and the total row come from the same list, so a changed service carries
 * through to each.
 */
const fatura = (): string => {
  // as const keeps each row a pair of text and number; without it the values would be typed as
  // either one and could not be summed.
  const servicos = [
    ['Vigilância 12x36 — Portaria principal', 2_480_000],
    ['Limpeza 5x2 — Recepção', 915_000],
  ] as const
  // 2,480,000 plus 915,000 gives 3,395,000; the sum stays a whole number and is formatted only
  // when shown.
  const total = servicos.reduce((soma, [, valor]) => soma + valor, 0)
  return (
    destaquesDoPapel([
      { rotulo: 'Cliente', valor: 'Condomínio Exemplo' },
      { rotulo: 'Vencimento', valor: '10/10/2026' },
      { rotulo: 'Total', valor: dinheiroDoPapel(total) },
    ]) +
    secaoDoPapel(
      'Serviços',
      tabelaDoPapel(
        [{ cabecalho: 'Descrição' }, { cabecalho: 'Valor', alinhamento: 'direita' }],
        servicos.map(([servico, valor]) => linha([servico, dinheiroDoPapel(valor)], 1)),
        linha(['Total', dinheiroDoPapel(total)], 1),
      ),
    )
  )
}

/**
 * Holds functions rather than finished HTML, so a body is built only when its format is requested.
 */
const MIOLOS: Record<FormatoDoExemplo, () => string> = { lista, documento: termo, fatura }

export interface PedidoDeExemplo {
  relatorio: string
  formato: FormatoDoExemplo
  titulo: string
  marca: MarcaDoPapel
  /** Nulo é o cabeçalho do sistema. */
  layout: DesenhoDoLayout | null
  numero?: string
  /**
   * Left undefined, the page carries SELO_DO_EXEMPLO.
   */
  selo?: Papel['selo']
  tituloJanela?: string
}

export const SELO_DO_EXEMPLO = { texto: 'Uso interno', cor: '#dc2626' }

/**
 * The seal is compared with undefined instead of using ??, so a null given on purpose goes through
 * as null and does not bring the sample seal back. The number and window title do use ??, where
 * null and undefined both take the default.
 */
export const dadosDoExemplo = (pedido: PedidoDeExemplo): Papel => ({
  relatorio: pedido.relatorio,
  layout: pedido.layout,
  marca: pedido.marca,
  titulo: pedido.titulo,
  identificacao: pedido.numero ?? 'Setembro de 2026',
  selo: pedido.selo === undefined ? SELO_DO_EXEMPLO : pedido.selo,
  corpo: MIOLOS[pedido.formato](),
  tituloJanela: pedido.tituloJanela ?? pedido.titulo,
  rodape: 'Documento de exemplo gerado pela Central de Layout.',
})

export const papelDeExemplo = (pedido: PedidoDeExemplo): string => montarPapel(dadosDoExemplo(pedido))

/**
 * Written by hand without montarPapel, so it can still be shown when montarPapel is what failed.
 * The reason is escaped because an error message may contain markup.
 */
const paginaDoErro = (motivo: string): string =>
  `<!doctype html><html lang="pt-BR"><head><meta charset="utf-8"/><style>@page{size:A4;margin:8mm}body{margin:0;padding:24px;font-family:system-ui,sans-serif;color:#991b1b}p{color:#475569}</style></head><body><b>Não consegui montar o exemplo deste papel.</b><p>${escaparHtml(motivo)}</p></body></html>`

/** Um papel de verdade com dados de exemplo: se ele falhar, a tela mostra por quê. */
export function exemploSeguro(montar: () => string | null | undefined): string {
  // Covers only what montar throws while it runs; the call is synchronous, so a promise's
  // rejection would not be caught here.
  try {
    // A builder that returns null or undefined gives an empty page, not the error page.
    return montar() ?? ''
  } catch (erro) {
    // A thrown value that is not an Error is turned into text, and an empty message ends up as
    // 'erro desconhecido', so the page never shows a blank reason.
    const motivo = erro instanceof Error ? erro.message : String(erro ?? '')
    return paginaDoErro(motivo || 'erro desconhecido')
  }
}
