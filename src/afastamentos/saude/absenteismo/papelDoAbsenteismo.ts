/*
 * Turns a finished absence calculation into the printable report and supplies the cuts and the
 * index text that the on-screen tables also use. The report stacks a summary paragraph, one table
 * for each cut and, when there are rows, the Bradford table, then wraps them in the common paper
 * layout. No figure is calculated again here, only selected and formatted.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarPercentual } from '@/data/texto/numeros'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { type LinhaDeBradford, TITULO_DO_BRADFORD } from './bradford'
import type { Absenteismo, Contador, Recorte } from './calcularAbsenteismo'

/**
 * The list arrives sorted by factor, so the paper keeps the 40 highest.
 */
const LINHAS_DO_BRADFORD = 40

/**
 * The stored index is a fraction: 0.3 becomes 30,0%.
 */
export const indiceEmTexto = ({ indice }: Contador): string => formatarPercentual(indice * 100, 1)

/**
 * Insertion order is the display order, and the screen opens on the first entry. The client cut is
 * left out when empty, as spreading false adds no key; the others stay even without rows.
 */
export const recortesDoAbsenteismo = (resultado: Absenteismo): [titulo: string, linhas: Recorte[]][] => {
  // Months carry no id or name of their own, so the competencia supplies both and they fit the
  // same table as the other cuts.
  const meses = resultado.porMes.map(mes => ({ ...mes, id: mes.competencia, nome: mesBr(mes.competencia) }))
  return Object.entries({
    'Por mês': meses,
    'Por posto': resultado.porPosto,
    ...(resultado.porCliente.length > 0 && { 'Por cliente': resultado.porCliente }),
    'Por empresa': resultado.porEmpresa,
  })
}

function tabela(titulo: string, cabecalhos: readonly string[], linhas: readonly (string | number)[][]): string {
  // The first column holds the label and keeps the default alignment; the others are aligned
  // right, matching their headers. Values are escaped here, so callers must pass plain text.
  const celula = (valor: string | number, i: number) => `<td${i ? ' class="dir"' : ''}>${escaparHtml(valor)}</td>`
  return secaoDoPapel(
    titulo,
    tabelaDoPapel(
      cabecalhos.map((cabecalho, i) => (i ? { cabecalho, alinhamento: 'direita', largura: '15%' } : { cabecalho })),
      linhas.map(linha => `<tr>${linha.map(celula).join('')}</tr>`),
    ),
  )
}

function resumo({ geral, horasAbonadas }: Absenteismo): string {
  const { saude, falta, lei, outro } = geral.porTipo
  // Outros is mentioned only when it is not zero, so the listed types still add up to the days
  // lost.
  const tipos = `saúde ${saude}, faltas ${falta}, direitos da lei ${lei}${outro ? `, outros ${outro}` : ''}`
  return `<p>${geral.ausentes} dias perdidos em ${geral.previstos} dias previstos pela escala: <b>${indiceEmTexto(geral)}</b> — ${tipos}. Horas abonadas por atestado de horas: ${quantidadeEmTexto(horasAbonadas)} h.</p>`
}

interface Pedido {
  resultado: Absenteismo
  /**
   * Comes separately from resultado because its 12-month window does not follow periodo.
   */
  bradford: readonly LinhaDeBradford[]
  periodo: Periodo
  marca: MarcaDoPapel
  /**
   * In milliseconds; the moment of the call is used when it is omitted.
   */
  emitidoEm?: number
}

export function montarRelatorioDeAbsenteismo({
  resultado,
  bradford,
  periodo,
  marca,
  emitidoEm = Date.now(),
}: Pedido): string {
  const identificacao = `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`
  const secoes = [
    secaoDoPapel('Resumo', resumo(resultado)),
    ...recortesDoAbsenteismo(resultado).map(([titulo, linhas]) =>
      tabela(
        titulo,
        ['Recorte', 'Dias previstos', 'Dias perdidos', 'Índice'],
        linhas.map(linha => [linha.nome, linha.previstos, linha.ausentes, indiceEmTexto(linha)]),
      ),
    ),
  ]
  if (bradford.length)
    secoes.push(
      tabela(
        TITULO_DO_BRADFORD,
        ['Pessoa', 'Episódios', 'Dias', 'Fator', 'Faixa'],
        bradford.slice(0, LINHAS_DO_BRADFORD).map(l => [l.nome, l.episodios, l.dias, l.fator, l.faixa]),
      ),
    )
  return montarPapel({
    relatorio: 'relatorio-absenteismo',
    titulo: 'Relatório de absenteísmo',
    tituloJanela: `Absenteísmo — ${identificacao}`,
    marca: { ...marca, empresa: marca.empresa || 'Empresa', sublinha: null },
    identificacao,
    emitidoEm,
    corpo: secoes.join(''),
  })
}
