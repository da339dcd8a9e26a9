/*
 * Builds the printable reports of trocas and remanejos. Each exported function sorts its records,
 * turns them into rows of cells and hands them, with counts and columns, to papelDaLista, which
 * makes the HTML body and the Papel around it. The cells hold plain text and are escaped on the
 * way to HTML, so the row builders must not pass markup.
 */
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type ColunaDoPapel, destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import type { Remanejo, TrocaDeEscala } from '../tipos'
import { textoDoMotivoDoRemanejo } from './rotulos'
import { feitoPor, remanejosEmOrdem, textosDaTroca, textosDoRemanejo, trocasEmOrdem } from './textosDoHistorico'

export interface PedidoDoPapel {
  periodo: Periodo
  /** Os filtros em uso, por extenso. */
  filtros: string
  marca: MarcaDoPapel
}

/** O texto, e as linhas miúdas que vão embaixo dele. */
type Celula = readonly (string | null | undefined)[]

const miuda = (texto: string) => `<div class="sub">${escaparHtml(texto)}</div>`
/**
 * The first text is the cell's main line, shown as a dash when empty. The others go beneath it in
 * small type, and the empty, null or undefined ones are skipped, so callers can pass the result of
 * `x && text` directly.
 */
const emHtml = ([texto, ...abaixo]: Celula) =>
  `<td>${escaparHtml(texto || '—')}${abaixo.map(linha => (linha ? miuda(linha) : '')).join('')}</td>`

interface Lista {
  relatorio: string
  titulo: string
  /**
   * Label to count, printed in the order in which the keys are written.
   */
  contas: Record<string, number>
  secao: string
  /**
   * Must follow the order and number of the cells in each row of `linhas`; nothing here checks
   * that they match.
   */
  colunas: ColunaDoPapel[]
  linhas: Celula[][]
  vazia: string
}

function papelDaLista({ periodo, filtros, marca }: PedidoDoPapel, lista: Lista): Papel {
  const { relatorio, titulo, contas, secao, colunas, vazia } = lista
  const linhas = lista.linhas.map(celulas => `<tr>${celulas.map(emHtml).join('')}</tr>`)
  // An empty `filtros` stays an empty string and adds nothing to the body. With no rows, the
  // section shows the `vazia` note in place of a table.
  const corpo = [
    filtros && miuda(`Filtros: ${filtros}`),
    destaquesDoPapel(Object.entries(contas).map(([rotulo, quantos]) => ({ rotulo, valor: String(quantos) }))),
    secaoDoPapel(secao, linhas.length ? tabelaDoPapel(colunas, linhas) : notaDoPapel(vazia)),
  ].join('')
  const identificacao = `${diaBr(periodo.de)} a ${diaBr(periodo.ate)}`
  return {
    relatorio,
    marca,
    titulo,
    tituloJanela: titulo,
    identificacao,
    corpo,
    orientacao: 'paisagem',
    fonte: 'moderna',
  }
}

/**
 * NoInfer makes the type come from the records alone, so an estado they cannot have fails to
 * compile instead of widening E.
 */
const quantosEm = <E>(registros: readonly { estado: E }[], estado: NoInfer<E>): number =>
  registros.filter(registro => registro.estado === estado).length

/**
 * The counts need not add up to the total: a troca still 'pedida' is in neither Valendo nor
 * Desfeitas, and one with a released lock is also counted under its estado. The fixed widths take
 * 70%, leaving 30% for Motivo.
 */
export const papelDasTrocas = (trocas: readonly TrocaDeEscala[], pedido: PedidoDoPapel): Papel =>
  papelDaLista(pedido, {
    relatorio: 'escala-trocas',
    titulo: 'Trocas de escala',
    contas: {
      'Trocas no período': trocas.length,
      Valendo: quantosEm(trocas, 'aprovada'),
      Desfeitas: quantosEm(trocas, 'desfeita'),
      'Com trava liberada': trocas.filter(({ liberadaPor }) => liberadaPor?.motivo).length,
    },
    secao: 'Trocas',
    colunas: [
      { cabecalho: 'Dia', largura: '17%' },
      { cabecalho: 'Tipo', largura: '8%' },
      { cabecalho: 'Quem passou → quem assumiu', largura: '22%' },
      { cabecalho: 'Motivo' },
      { cabecalho: 'Lançada por', largura: '14%' },
      { cabecalho: 'Situação', largura: '9%' },
    ],
    linhas: trocasEmOrdem(trocas).map(troca => {
      const { dias, tipo, pessoas, estado } = textosDaTroca(troca)
      const { motivo, liberadaPor, desfeitaPor, pedidaPor } = troca
      // Stays empty when nobody released a lock, and emHtml then leaves the line out; the same
      // goes for `desfeita` below.
      const liberada = liberadaPor && `Liberada por ${liberadaPor.nome || '—'}: ${liberadaPor.motivo}`
      const desfeita = desfeitaPor && `${feitoPor('Desfeita', desfeitaPor)}: ${desfeitaPor.motivo}`
      return [[dias], [tipo], [pessoas], [motivo, liberada, desfeita], [pedidaPor.nome, diaBr(pedidaPor.em)], [estado]]
    }),
    vazia: 'Nenhuma troca neste período.',
  })

export const papelDosRemanejos = (remanejos: readonly Remanejo[], pedido: PedidoDoPapel): Papel =>
  papelDaLista(pedido, {
    relatorio: 'escala-remanejos',
    titulo: 'Remanejamentos entre postos',
    contas: {
      'Remanejamentos no período': remanejos.length,
      Valendo: quantosEm(remanejos, 'valendo'),
      'Encerrados antes': quantosEm(remanejos, 'encerrado'),
      Desfeitos: quantosEm(remanejos, 'desfeito'),
    },
    secao: 'Remanejamentos',
    colunas: [
      { cabecalho: 'Pessoa', largura: '18%' },
      { cabecalho: 'De → para', largura: '24%' },
      { cabecalho: 'Período', largura: '17%' },
      { cabecalho: 'Motivo' },
      { cabecalho: 'Lançado por', largura: '13%' },
      { cabecalho: 'Situação', largura: '9%' },
    ],
    linhas: remanejosEmOrdem(remanejos).map(remanejo => {
      // `fim` is built for each remanejo, even one still valendo, so it is printed only when
      // encerradoPor exists.
      const { postos, periodo, plantoes, volta, fim, estado } = textosDoRemanejo(remanejo)
      const { funcionarioNome, encerradoPor, lancadoPor } = remanejo
      return [
        [funcionarioNome],
        [postos],
        [periodo, `${plantoes} · ${volta}`],
        [textoDoMotivoDoRemanejo(remanejo), encerradoPor && `${fim}: ${encerradoPor.motivo}`],
        [lancadoPor.nome, diaBr(lancadoPor.em)],
        [estado],
      ]
    }),
    vazia: 'Nenhum remanejamento neste período.',
  })
