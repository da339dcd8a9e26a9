/*
 * Builds the printable monthly statement of one person's shifts and opens it. The extract arrives
 * already computed: totals are printed as given, while its lines are spread over the calendar days
 * of the month. Whether money appears is one flag that must govern the header, the cells and the
 * highlights alike.
 */
import type { Prestador } from '@/cadastro/prestador'
import { diasDoMes } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import {
  dataDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { ExtratoDoMes } from '../noite/contasDoPrestador'

export const SO_ALGUMAS_CASAS =
  'Só as noites das casas que o acesso de quem o emite mostra: a pessoa pode ter trabalhado noutras.'

interface Pedido {
  prestador: Prestador
  extrato: ExtratoDoMes
  /**
   * When false, the daily rate column and the total are both left out of the page, not merely
   * hidden.
   */
  veValores: boolean
  /** Quem o emite só vê algumas casas: as outras noites da pessoa não estão aqui. */
  soAlgumasCasas: boolean
  marca: MarcaDoPapel
}

export function montarDemonstrativo({ prestador, extrato, veValores, soAlgumasCasas, marca }: Pedido): string {
  // The cells of each row below are written by hand in this same order, so a new column has to be
  // added in both places.
  const colunas = [
    ...['Dia', 'Local', 'Função'].map(cabecalho => ({ cabecalho })),
    ...['Entrada', 'Saída'].map(cabecalho => ({ cabecalho, alinhamento: 'centro' as const })),
    ...(veValores ? [{ cabecalho: 'Diária', alinhamento: 'direita' as const }] : []),
  ]
  // Fills the rest of a day without work, after its date and dash: four cells when the rate is
  // shown, three when it is not.
  const vazias = '<td></td>'.repeat(colunas.length - 2)
  // Goes through the days rather than the lines, so days off appear too. Two shifts on one day
  // give two rows, each with the date.
  const linhas = diasDoMes(extrato.mes).flatMap(dia => {
    const doDia = extrato.linhas.filter(l => l.data === dia)
    if (!doDia.length) return [`<tr><td>${dataDoPapel(dia)}</td><td>—</td>${vazias}</tr>`]
    return doDia.map(l => {
      const diaria = veValores ? `<td class="dir">${dinheiroDoPapel(l.diariaCentavos)}</td>` : ''
      // An absence has no times, so one cell spans entry and exit and the column count still
      // holds. A shift without an exit time says so.
      const horas =
        l.tipo === 'faltou'
          ? '<td class="cen" colspan="2"><b>faltou</b></td>'
          : `<td class="cen">${e(horaDoInstante(l.entradaEm))}</td><td class="cen">${e(horaDoInstante(l.saidaEm) || 'sem saída')}</td>`
      // Place and function are free text placed in raw HTML, hence the escaping; without it a '<'
      // in a name would break the table.
      return `<tr><td>${dataDoPapel(dia)}</td><td>${e(l.localNome)}</td><td>${e(l.funcao)}</td>${horas}${diaria}</tr>`
    })
  })
  return montarPapel({
    relatorio: 'recibo-prestador',
    marca,
    titulo: 'Demonstrativo mensal de diárias',
    identificacao: competenciaPorExtenso(extrato.mes),
    corpo:
      destaquesDoPapel([
        { rotulo: 'Prestador', valor: prestador.nome, apoio: prestador.cpf },
        { rotulo: 'Diárias', valor: String(extrato.trabalhadas) },
        { rotulo: 'Faltas', valor: String(extrato.faltas) },
        ...(veValores ? [{ rotulo: 'Total', valor: dinheiroDoPapel(extrato.totalCentavos) }] : []),
      ]) +
      (soAlgumasCasas ? notaDoPapel(SO_ALGUMAS_CASAS) : '') +
      secaoDoPapel('Dia a dia', tabelaDoPapel(colunas, linhas)),
    densidade: 'compacta',
    tituloJanela: `Demonstrativo — ${prestador.nome} ${extrato.mes}`,
  })
}

export const abrirDemonstrativo = (pedido: Pedido): string | null =>
  abrirPapel(montarDemonstrativo(pedido), 'o demonstrativo')
